#pragma once

#include "Engine/DeveloperSettings.h"
#include "Player/QPKeyTextureBinding.h"
#include "UObject/SoftObjectPath.h"
#include "QPInputSettings.generated.h"

class UInputAction;
struct FAssetData;

/** Which action of the content code means by a tag. */
USTRUCT()
struct FInputActionTagBinding
{
	GENERATED_BODY()

	/** Of the asset. */
	UPROPERTY(EditAnywhere)
	FName BindingName;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FGameplayTag GameplayTag;
	UPROPERTY(EditAnywhere)
	FSoftObjectPath ObjectPath;
	/** Since it was first asked for. */
	UPROPERTY(Transient)
	TObjectPtr<UInputAction> CachedInputAction;
};

/** How code finds input actions without naming assets, and how hints show keys. Every action of the content has its row. */
UCLASS(Config = Input, DefaultConfig)
class VARNHOLT_API UQPInputSettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	UQPInputSettings();
	void PostInitProperties() override;
	static const UQPInputSettings* Get();

	/** Null for a tag that has none. */
	UFUNCTION(BlueprintPure)
	UInputAction* GetInputActionForTag(FGameplayTag Tag) const;

	// False, and nothing changes, when there is no picture.

	UFUNCTION(BlueprintPure)
	bool GetKeyTextureBinding(FKey Key, FQPKeyTextureBinding& out_Binding) const;
	UFUNCTION(BlueprintPure)
	bool GetTagTextureBinding(FGameplayTag Key, FQPTagTextureBinding& out_Binding) const;
	FMargin GetVariantTexturePadding() const { return mVariantTexturePadding; }

	/** Brings the table up to date with the content. */
	void RefreshInputActionBindingArray();

private:
	void OnAssetAdded(const FAssetData& asset);
	void OnAssetRemoved(const FAssetData& asset);
	void CreateActionTagBinding(const FAssetData& asset);
	void SortBindings();

	/** By binding name. */
	UPROPERTY(EditAnywhere, Config)
	TArray<FInputActionTagBinding> mInputActionTagBindings;
	UPROPERTY(EditAnywhere, Config)
	TArray<FQPKeyTextureBinding> mKeyTextureBindings;
	UPROPERTY(EditAnywhere, Config)
	TArray<FQPTagTextureBinding> mTagTextureBindings;
	UPROPERTY(EditAnywhere, Config)
	FMargin mVariantTexturePadding;
};
