/*
 * Keeps the one Services object, its pointers null until filled.
 */
#include "Model/Base/Resources/Services.h"

namespace Model::Base {

Services& GetServices() {
    static Services services;
    return services;
}

} // namespace Model::Base
