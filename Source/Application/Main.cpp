#include "Assets/Pack.h"
#include "Core/FailAssertion.h"
#include "Core/Resource.h"

int main() {
    const bool initialized = Core::Resource::Initialize(Assets::Pack());
    CORE_ASSERT(initialized);
    return 0;
}
