#pragma once

#include "CoreTypes.h"

/** Whether a widget is seen, takes room, and is met by the cursor. */
struct EVisibility
{
	static const EVisibility Visible;
	/** Not there at all. */
	static const EVisibility Collapsed;
	/** Takes its room, but is not seen. */
	static const EVisibility Hidden;
	/** Seen, but neither it nor its children are met. */
	static const EVisibility HitTestInvisible;
	/** Seen and not met; its children are. */
	static const EVisibility SelfHitTestInvisible;

	constexpr bool IsVisible() const { return Value != 1 && Value != 2; }
	constexpr bool operator==(const EVisibility&) const = default;

	uint8 Value = 0;
};

inline constexpr EVisibility EVisibility::Visible{0};
inline constexpr EVisibility EVisibility::Collapsed{1};
inline constexpr EVisibility EVisibility::Hidden{2};
inline constexpr EVisibility EVisibility::HitTestInvisible{3};
inline constexpr EVisibility EVisibility::SelfHitTestInvisible{4};
