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

/** A wish of the player: this key for that mapping. */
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

/** The mappings that a player may change, and the keys chosen for them. */
UCLASS()
class ENGINE_API UEnhancedInputUserSettings : public UObject
{
	GENERATED_BODY()

public:
	/** Its mappings can be changed from now on. False when it was known. */
	bool RegisterInputMappingContext(const UInputMappingContext* context);
	/** Takes effect at the next rebuild. Why it did not work is added to the reasons. */
	void MapPlayerKey(const FMapPlayerKeyArgs& args, FGameplayTagContainer& failureReason);

private:
	UPROPERTY()
	TSet<TObjectPtr<const UInputMappingContext>> RegisteredContexts;
};
