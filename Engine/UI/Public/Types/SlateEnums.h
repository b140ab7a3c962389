#pragma once

#include "CoreMinimal.h"
#include "SlateEnums.generated.h"

// What widgets and those who listen to them say to each other.

/** Where the focus goes. */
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

/** How something came to be selected. */
UENUM(BlueprintType)
namespace ESelectInfo
{
	enum Type : int
	{
		OnKeyPress,
		/** Somebody walks through a list and has not decided yet. */
		OnNavigation,
		OnMouseClick,
		/** By code. */
		Direct
	};
}

/** Why a text counts as finished. */
UENUM(BlueprintType)
namespace ETextCommit
{
	enum Type : int
	{
		Default,
		OnEnter,
		/** The focus went elsewhere. */
		OnUserMovedFocus,
		OnCleared
	};
}

/** What became of a text at the virtual keyboard. */
enum class ETextEntryType : uint8
{
	TextEntryAccepted,
	TextEntryCanceled,
	/** Still under way. */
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

/** Where a menu opens. */
enum class EPopupMethod : uint8
{
	CreateNewWindow,
	UseCurrentWindow
};
