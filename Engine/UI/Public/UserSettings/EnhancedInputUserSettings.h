#pragma once

#include "GameplayTagContainer.h"
#include "InputCoreTypes.h"
#include "UObject/Object.h"
#include "EnhancedInputUserSettings.generated.h"

class UInputMappingContext;

UENUM(BlueprintType)
enum class EPlayerMappableKeySlot : uint8
{
	First,
	Second,
	Third,
	Fourth,
	Max
};

/** A key that a player has chosen for a mapping. */
USTRUCT(BlueprintType)
struct FMapPlayerKeyArgs
{
	GENERATED_BODY()

	UPROPERTY()
	FName MappingName;
	UPROPERTY()
	EPlayerMappableKeySlot Slot = EPlayerMappableKeySlot::First;
	UPROPERTY()
	FKey NewKey;
};

/** Mappings that players may change, and the keys that they have chosen. */
UCLASS()
class ENGINE_API UEnhancedInputUserSettings : public UObject
{
	GENERATED_BODY()

public:
	/** Allows the player to change the mappings of the context. Returns false if it was registered already. */
	bool RegisterInputMappingContext(const UInputMappingContext* context);
	/** Sets the key for a mapping. Takes effect when the mappings are next computed. */
	void MapPlayerKey(const FMapPlayerKeyArgs& args, FGameplayTagContainer& failureReason);

private:
	UPROPERTY()
	TSet<TObjectPtr<const UInputMappingContext>> RegisteredContexts;
};
