#pragma once

#include "CoreMinimal.h"
#include "SlateEnums.generated.h"

/** Direction in which the focus moves. */
UENUM(BlueprintType)
enum class EUINavigation : uint8
{
	Left,
	Right,
	Up,
	Down,
	Next,
	Previous,
	Invalid
};

enum class EUINavigationAction : uint8
{
	Accept,
	Back,
	Invalid
};

UENUM(BlueprintType)
enum EHorizontalAlignment : int
{
	HAlign_Fill,
	HAlign_Left,
	HAlign_Center,
	HAlign_Right
};

UENUM(BlueprintType)
enum EVerticalAlignment : int
{
	VAlign_Fill,
	VAlign_Top,
	VAlign_Center,
	VAlign_Bottom
};

/** How an item was selected. */
UENUM(BlueprintType)
namespace ESelectInfo
{
	enum Type : int
	{
		OnKeyPress,
		/** The player moves the selection through the list, for example with the arrow keys, and has not confirmed it. */
		OnNavigation,
		OnMouseClick,
		/** Selected by code. */
		Direct
	};
}

/** Reason for which the editing of a text has ended. */
UENUM(BlueprintType)
namespace ETextCommit
{
	enum Type : int
	{
		Default,
		OnEnter,
		/** The text field has lost the focus to another widget. */
		OnUserMovedFocus,
		OnCleared
	};
}

/** Event of the virtual keyboard. */
enum class ETextEntryType : uint8
{
	TextEntryAccepted,
	TextEntryCanceled,
	/** The player is still typing. */
	TextEntryUpdated
};

namespace ESelectionMode
{
	enum Type : uint8
	{
		None,
		Single
	};
}

/** How a menu is displayed. */
enum class EPopupMethod : uint8
{
	CreateNewWindow,
	UseCurrentWindow
};
