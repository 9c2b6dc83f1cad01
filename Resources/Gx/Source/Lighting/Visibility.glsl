// Smith's visibility for the distribution GGX, already divided by 4 (n.v) (n.l).
float GetVisibility(float nv, float nl, float a2) {
    return 0.5 / (nl * sqrt(nv * nv * (1 - a2) + a2) + nv * sqrt(nl * nl * (1 - a2) + a2));
}
