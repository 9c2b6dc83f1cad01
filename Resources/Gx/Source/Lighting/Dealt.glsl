// A picture in pieces of 8 x 8 pixels that are dealt like cards, in rows, to 16 columns of a texture, each 64 pixels
// wide. Software renderers give their threads one tile of that width after another: so all of them get as much of the
// bright places as of the dark ones.
struct DealtPicture {
    ivec2 size;
    int piecesInRow; // 0: it isn't dealt
    int top;         // in the texture
};

// Where a pixel lies in the texture.
ivec2 Deal(DealtPicture picture, ivec2 pixel) {
    int piece = (pixel.y >> 3) * picture.piecesInRow + (pixel.x >> 3);
    return ivec2((piece & 15) * 64 + (piece >> 4 & 7) * 8, (piece >> 7) * 8 + picture.top) + (pixel & 7);
}

// The other way round. Some places hold no pixel: those are outside of the picture.
ivec2 GetDealtPixel(DealtPicture picture, ivec2 place) {
    if (picture.piecesInRow == 0)
        return place;
    place.y -= picture.top;
    int piece = (place.y >> 3) * 128 + (place.x >> 3 & 7) * 16 + (place.x >> 6);
    int row = int((float(piece) + 0.5) / float(picture.piecesInRow));
    return ivec2(piece - row * picture.piecesInRow, row) * 8 + (place & 7);
}
