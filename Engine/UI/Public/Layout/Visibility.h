#pragma once

#include "CoreTypes.h"

/** Whether a widget is drawn, takes up space and receives the mouse. */
struct EVisibility
{
	static const EVisibility Visible;
	/** Not drawn and without space. */
	static const EVisibility Collapsed;
	/** Not drawn, but takes up space. */
	static const EVisibility Hidden;
	/** Drawn, but the widget and its children do not receive the mouse. */
	static const EVisibility HitTestInvisible;
	/** Drawn, but the widget does not receive the mouse. Its children do. */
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
