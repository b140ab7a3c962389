#pragma once

#include "Engine/DeveloperSettings.h"
#include "Player/QPKeyTextureBinding.h"
#include "UObject/SoftObjectPath.h"
#include "QPInputSettings.generated.h"

class UInputAction;
struct FAssetData;

/** Assigns a gameplay tag to an input action. Code finds the action by this tag. */
USTRUCT()
struct FInputActionTagBinding
{
	GENERATED_BODY()

	/** Name of the input action asset. */
	UPROPERTY(EditAnywhere)
	FName BindingName;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTag GameplayTag;
	UPROPERTY(EditAnywhere)
	FSoftObjectPath ObjectPath;
	/** Loaded when the action is requested for the first time. */
	UPROPERTY(Transient)
	TObjectPtr<UInputAction> CachedInputAction;
};

/** Maps gameplay tags to input actions, and keys to the textures of key hints. */
UCLASS(Config = Input, DefaultConfig)
class VARNHOLT_API UQPInputSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UQPInputSettings();
	void PostInitProperties() override;
	static const UQPInputSettings* Get();

	/** Null if no action has this tag. */
	UFUNCTION(BlueprintPure)
	UInputAction* GetInputActionForTag(FGameplayTag Tag) const;

	// These functions return false and leave out_Binding unchanged if there is no texture.

	UFUNCTION(BlueprintPure)
	bool GetKeyTextureBinding(FKey Key, FQPKeyTextureBinding& out_Binding) const;
	UFUNCTION(BlueprintPure)
	bool GetTagTextureBinding(FGameplayTag Key, FQPTagTextureBinding& out_Binding) const;
	FMargin GetVariantTexturePadding() const { return mVariantTexturePadding; }

	/** Adds new input actions to mInputActionTagBindings, and removes deleted ones. */
	void RefreshInputActionBindingArray();

private:
	void OnAssetAdded(const FAssetData& asset);
	void OnAssetRemoved(const FAssetData& asset);
	void CreateActionTagBinding(const FAssetData& asset);
	void SortBindings();

	/** Sorted by binding name. */
	UPROPERTY(EditAnywhere, Config)
	TArray<FInputActionTagBinding> mInputActionTagBindings;
	UPROPERTY(EditAnywhere, Config)
	TArray<FQPKeyTextureBinding> mKeyTextureBindings;
	UPROPERTY(EditAnywhere, Config)
	TArray<FQPTagTextureBinding> mTagTextureBindings;
	UPROPERTY(EditAnywhere, Config)
	FMargin mVariantTexturePadding;
};
