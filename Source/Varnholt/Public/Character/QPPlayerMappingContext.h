#pragma once

#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPPlayerMappingContext.generated.h"

class UInputMappingContext;

/** What a body can hear of its player. */
enum class EActionsToBind : uint8
{
	None = 0,
	Movement = 1,
	Camera = 2,
	Actions = 4,
	Cheats = 8,
	All = 255
};
ENUM_CLASS_FLAGS(EActionsToBind)

/** For what keys are there: windows and modes switch whole kinds off. */
UENUM(BlueprintType, meta = (Bitflags))
enum class EPlayerMappingContextCategory : uint8
{
	None = 0,
	Movement = 1,
	Actions = 2,
	/** Changing tools. */
	EquipmentHandling = 4,
	/** Using them. */
	EquipmentActions = 8,
	Interface = 16,
	Cheats = 32,
	/** Not while a menu is open, which wants the sticks for itself. */
	GamepadDefault = 128,
	All = 255
};
ENUM_CLASS_FLAGS(EPlayerMappingContextCategory)

/** Keys that count while a player has the body. */
USTRUCT(BlueprintType)
struct FPlayerMappingContext
{
	GENERATED_BODY()

	UPROPERTY(EditDefaultsOnly)
	EPlayerMappingContextCategory ContextCategory = EPlayerMappingContextCategory::None;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UInputMappingContext> MappingContext;
	UPROPERTY(EditDefaultsOnly)
	int32 Priority = 0;
};
