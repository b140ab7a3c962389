#pragma once

#include "UObject/ObjectMacros.h"
#include "UObject/ObjectPtr.h"
#include "QPPlayerMappingContext.generated.h"

class UInputMappingContext;

/** Groups of input actions that a player's character binds. */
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

/** Categories of input contexts. For example, an open window can disable all contexts of a category. */
UENUM(BlueprintType, meta = (Bitflags))
enum class EPlayerMappingContextCategory : uint8
{
	None = 0,
	Movement = 1,
	Actions = 2,
	/** Keys for changing equipment. */
	EquipmentHandling = 4,
	/** Keys for using equipment. */
	EquipmentActions = 8,
	Interface = 16,
	Cheats = 32,
	/** Basic gamepad controls. Disabled while a menu is open, because menus use the sticks themselves. */
	GamepadDefault = 128,
	All = 255
};
ENUM_CLASS_FLAGS(EPlayerMappingContextCategory)

/** An input context that is enabled while a player controls the character. */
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
