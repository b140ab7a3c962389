#pragma once

#include "Customization/QPCustomizationRecipe.h"
#include "Player/QPHotbarShortcut.h"
#include "QPFactoryCustomizationShortcut.generated.h"

/** Hotbar shortcut that paints buildings. */
UCLASS()
class VARNHOLT_API UQPFactoryCustomizationShortcut : public UQPUnlockedShortcut
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetCustomizationRecipe(TSubclassOf<UQPCustomizationRecipe> recipe, bool silent = false);
	UFUNCTION(BlueprintPure)
	TSubclassOf<UQPCustomizationRecipe> GetCustomizationRecipe() const { return mCustomizationRecipeToActivate; }

	FString DescribeShortcut_Implementation() const override;
	bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const override;
	UTexture2D* GetDisplayImage_Implementation() const override;
	bool IsValidShortcut_Implementation(AQPPlayerController* owner) const override;
	bool IsActive_Implementation(AQPPlayerController* owner) const override;
	void Execute_Implementation(AQPPlayerController* owner) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	TSubclassOf<UQPRecipe> GetUnlockingRecipe() const override { return mCustomizationRecipeToActivate; }
	UFUNCTION()
	void OnRep_Customization() { NotifyShortcutChanged(); }

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_Customization)
	TSubclassOf<UQPCustomizationRecipe> mCustomizationRecipeToActivate;
};
