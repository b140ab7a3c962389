#pragma once

#include "Player/QPHotbarShortcut.h"
#include "QPBlueprintShortcut.generated.h"

class UQPBlueprintDescriptor;

/** Shortcut that places a blueprint. Stores the name of the blueprint, even if no blueprint with this name exists at the moment. */
UCLASS()
class VARNHOLT_API UQPBlueprintShortcut : public UQPHotbarShortcut
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetBlueprintName(FString inBlueprintName, bool silent = false);
	UFUNCTION(BlueprintPure)
	FString GetBlueprintName() const { return mBlueprintName; }
	/** Returns null if there is no blueprint with the name mBlueprintName. */
	UFUNCTION(BlueprintPure)
	UQPBlueprintDescriptor* GetBlueprintDescriptor() const;

	FString DescribeShortcut_Implementation() const override;
	bool IsSame_Implementation(const UQPHotbarShortcut* shortcut) const override;
	UTexture2D* GetDisplayImage_Implementation() const override;
	bool IsValidShortcut_Implementation(AQPPlayerController* owner) const override;
	bool IsActive_Implementation(AQPPlayerController* owner) const override;
	void Execute_Implementation(AQPPlayerController* owner) override;
	void DestroyShortcut_Implementation() override;
	void OnClientSubsystemsValid() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

protected:
	UFUNCTION()
	void OnRep_BlueprintName() { NotifyShortcutChanged(); }
	UFUNCTION()
	void OnBlueprintDescriptorUpdated(UQPBlueprintDescriptor* blueprintDescriptor);

private:
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_BlueprintName)
	FString mBlueprintName;
};
