#pragma once

#include "Model/RealTime/MechanicalDefinition.h"
#include "Model/RealTime/MechanicalSlotChannel.h"

#include <array>
#include <vector>

namespace Model::RealTime {

/// Where everything stands that a `MechanicalDefinition` describes, and where it goes.
class MechanicalChannels {
public:
    /// An array that remembers: elements that go and come back are what they were.
    template <typename T>
    class Lasting {
    public:
        void SetCount(size_t count) {
            if (count > elements_.size())
                elements_.resize(count);
            count_ = count;
        }
        size_t GetCount() const { return count_; }
        T& operator[](size_t index) { return elements_[index]; }
        const T& operator[](size_t index) const { return elements_[index]; }
        T* begin() { return elements_.data(); }
        T* end() { return elements_.data() + count_; }
        const T* begin() const { return elements_.data(); }
        const T* end() const { return elements_.data() + count_; }

    private:
        std::vector<T> elements_;
        size_t count_ = 0;
    };

    struct Cell {
        MechanicalChannel level;
        MechanicalChannel zoom;
        std::array<EmitterGroupState, 2> groups;
    };
    struct Wheel {
        MechanicalSlotChannel position; ///< Slots from 0; 1.5 is between the second and the third.
        MechanicalSlotChannel rotation; ///< Degrees.
        MechanicalChannel insertion;    ///< 1 is in the beam.
        MechanicalChannel orientation;  ///< Degrees.
    };
    using Blade = std::array<MechanicalChannel, 4>;        ///< Insertion, angle, end B, end A.
    using HeadHalf = std::array<MechanicalSlotChannel, 3>; ///< Pan, tilt, pitch; 0.5 is the middle.
    using Head = std::array<HeadHalf, 2>; ///< Each half adds its part to the place of the head.

    MechanicalChannels();

    /// What there is by now stays where it stands.
    void SetDefinition(const MechanicalDefinition& definition);
    /// Everything to where it is before the first request.
    void Reset(const MechanicalDefinition& definition);
    /// False when nothing has changed.
    bool Step(uint32_t time, int32_t milliseconds);
    /// Nothing will change by itself, after a step that took time and changed nothing.
    bool CanRest() const;

    /// The channel that requests of this type set; null when there is none. The index counts from 1, as in
    /// requests.
    MechanicalChannel* Find(uint32_t type, uint32_t index = 0, uint32_t group = 0);
    const MechanicalChannel* Find(uint32_t type, uint32_t index = 0, uint32_t group = 0) const {
        return const_cast<MechanicalChannels*>(this)->Find(type, index, group);
    }

    uint32_t pulsePhase; ///< In milliseconds: so fixtures don't pulse all together.
    Lasting<Cell> cells;
    MechanicalChannel blinder;
    MechanicalChannel filamentAngle;
    MechanicalChannel iris;
    MechanicalChannel focus;
    std::array<MechanicalChannel, 3> frost;
    Lasting<Wheel> wheels;
    std::array<Blade, 4> blades;
    MechanicalChannel framingRotation;
    std::array<MechanicalChannel, 8> media;      ///< Scale x and y, keystone, offset, shift.
    std::array<MechanicalChannel, 5> colorFlags; ///< Cyan, magenta, yellow, warm, cold.
    Lasting<Head> heads;
    Lasting<MechanicalChannel> extraChannels;

private:
    /// Those that every fixture has.
    template <typename Function>
    void ForEachOfFixture(Function function);
};

} // namespace Model::RealTime
