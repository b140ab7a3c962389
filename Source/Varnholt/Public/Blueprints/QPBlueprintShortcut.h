#pragma once

#include "Player/QPHotbarShortcut.h"
#include "QPBlueprintShortcut.generated.h"

/** Builds a blueprint. */
UCLASS()
class VARNHOLT_API UQPBlueprintShortcut : public UQPHotbarShortcut
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetBlueprintName(FString inBlueprintName, bool silent = false);
	UFUNCTION(BlueprintPure)
	FString GetBlueprintName() const { return mBlueprintName; }

	FString DescribeShortcut_Implementation() const override;
	bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UFUNCTION()
	void OnRep_BlueprintName() { NotifyShortcutChanged(); }

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BlueprintName)
	FString mBlueprintName;
};
