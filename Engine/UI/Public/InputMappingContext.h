#pragma once

#include "Engine/DataAsset.h"
#include "InputAction.h"
#include "InputCoreTypes.h"
#include "InputModifiers.h"
#include "InputMappingContext.generated.h"

/** Settings of a mapping that players may change. */
UCLASS(DefaultToInstanced, EditInlineNew)
class ENGINE_API UPlayerMappableKeySettings : public UObject
{
	GENERATED_BODY()

public:
	/** Name of the mapping. The key that the player has chosen is stored under this name. */
	UPROPERTY(EditAnywhere)
	FName Name;
	UPROPERTY(EditAnywhere)
	FText DisplayName;
	UPROPERTY(EditAnywhere)
	FText DisplayCategory;
};

USTRUCT(BlueprintType)
struct ENGINE_API FEnhancedActionKeyMapping
{
	GENERATED_BODY()

	bool IsPlayerMappable() const { return PlayerMappableKeySettings != nullptr; }
	FName GetMappingName() const { return PlayerMappableKeySettings ? PlayerMappableKeySettings->Name : FName(); }
	bool operator==(const FEnhancedActionKeyMapping& other) const
	{
		return Action == other.Action && Key == other.Key && Triggers == other.Triggers && Modifiers == other.Modifiers;
	}

	UPROPERTY(EditAnywhere)
	TObjectPtr<const UInputAction> Action;
	UPROPERTY(EditAnywhere)
	FKey Key;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UInputTrigger>> Triggers;
	UPROPERTY(EditAnywhere, Instanced)
	TArray<TObjectPtr<UInputModifier>> Modifiers;
	UPROPERTY(EditAnywhere, Instanced)
	TObjectPtr<UPlayerMappableKeySettings> PlayerMappableKeySettings;
};

/** Keys for a certain situation, such as walking, driving or using a menu. */
UCLASS(BlueprintType)
class ENGINE_API UInputMappingContext : public UDataAsset
{
	GENERATED_BODY()

public:
	const TArray<FEnhancedActionKeyMapping>& GetMappings() const { return Mappings; }
	FEnhancedActionKeyMapping& MapKey(const UInputAction* action, const FKey& key);

protected:
	UPROPERTY(EditAnywhere)
	TArray<FEnhancedActionKeyMapping> Mappings;
};
