/*
 * Creates media players, each with a playlist and a patch to the project's first universe, so a
 * universe must exist before either filler runs. The demo gets one screen, and the theme's row
 * gets a wall with two files.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Universes/MediaPlayer.h"

using namespace Model::Base;
using Core::Types::String;

namespace {

MediaPlayer& AddPlayer(Builder& builder, const String& name, std::initializer_list<String> playlist) {
    MediaPlayer& player = builder.AddNamed(builder.project->mediaPlayers, name);
    for (const String& path : playlist)
        builder.Add(player.playlist, path);
    player.patch.universe.Set(builder.project->universes.At(0), false);
    player.patch.channel.Set(110, false);
    return player;
}

/// It plays without a console.
void AddScreen(Builder& builder) {
    // The levels start at 111, one above the channel 110 that AddPlayer stores, because patched
    // channels count from zero.
    builder.SetLevels(111, {10, 0});
    AddPlayer(builder, U"Screen", {U"Screen.mp4"}).outputResolution.Store(41);
}

void AddPlayers(Builder& builder) {
    builder.AddPlane(builder.project->objects, {0, 1, 0}, 2, 1);
    AddPlayer(builder, U"Wall", {U"C:\\Shows\\Clouds.mp4", U"Logo.png"}).ildaFrameRate.Store(30);
}

} // namespace

const Theme Media{
    .addToDemo = AddScreen,
    .rows = {{"media players", {2022000011, 2024000010}, AddPlayers}},
};
