#pragma once

#include "UObject/ObjectMacros.h"
#include "QPEvents.generated.h"

/** Seasonal events, during which the game offers additional content. */
UENUM(BlueprintType)
enum class EEvents : uint8
{
	EV_None UMETA(DisplayName = "None"),
	EV_Christmas UMETA(DisplayName = "Christmas"),
	EV_Birthday UMETA(DisplayName = "Birthday"),
	EV_ZRTBirthday UMETA(DisplayName = "ZRT Birthday"),
	EV_FirstOfApril UMETA(DisplayName = "First of April"),
};
