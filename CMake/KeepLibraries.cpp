// Part of sanitizer builds only: libraries stay loaded, so that a report can name them and Tests/leaks.supp
// can tell their leaks from ours.
extern "C" int dlclose(void*) {
    return 0;
}
