#pragma once

#include "CoreTypes.h"

/** Whether a widget is visible, takes up space and receives mouse events. */
struct EVisibility
{
	static const EVisibility Visible;
	/** The widget is invisible and takes up no space. */
	static const EVisibility Collapsed;
	/** The widget is invisible, but takes up space. */
	static const EVisibility Hidden;
	/** The widget is visible, but neither the widget nor its children receive mouse events. */
	static const EVisibility HitTestInvisible;
	/** The widget is visible, but only its children receive mouse events. */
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
