#pragma once

#include "CoreTypes.h"

/** Whether a widget is seen, takes room, and is met by the cursor. */
enum class EVisibility : uint8
{
	Visible,
	/** Not there at all. */
	Collapsed,
	/** Takes its room, but is not seen. */
	Hidden,
	/** Seen, but neither it nor its children are met. */
	HitTestInvisible,
	/** Seen and not met; its children are. */
	SelfHitTestInvisible
};

inline bool IsVisible(EVisibility visibility)
{
	return visibility != EVisibility::Collapsed && visibility != EVisibility::Hidden;
}
