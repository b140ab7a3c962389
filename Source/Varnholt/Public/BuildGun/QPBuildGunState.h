#pragma once

#include "Internationalization/Text.h"
#include "Templates/SubclassOf.h"
#include "UObject/Object.h"
#include "QPBuildGunState.generated.h"

class AActor;
class AQPBuildable;
class AQPBuildGun;
class AQPPlayerState;
class AQPVehicle;
class UInputMappingContext;
class UQPBuildGunModeDescriptor;
class UQPEnhancedInputComponent;
class UQPItemDescriptor;
class UQPRecipe;
struct FHitResult;

/**
 * One thing that the build gun does: its menu, building, taking down, painting. The gun has one object for each and hands all input to
 * the present one, on the player's own machine and on the server alike.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPBuildGunState : public UObject
{
	GENERATED_BODY()
public:
	// Remote calls go over the gun, whose player has the line.

	UWorld* GetWorld() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

	UFUNCTION(BlueprintPure)
	AQPBuildGun* GetBuildGun() const;
	UFUNCTION(BlueprintPure)
	bool HasAuthority() const;
	/** Of the player who holds the gun. */
	AQPPlayerState* GetPlayerState() const;
	/** Between `BeginState` and `EndState`. */
	UFUNCTION(BlueprintPure)
	bool IsActive() const { return mIsActive; }

	// What the gun tells it.

	UFUNCTION(BlueprintNativeEvent)
	void BeginState();
	virtual void BeginState_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void EndState();
	virtual void EndState_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void TickState(float deltaTime);
	virtual void TickState_Implementation(float deltaTime) {}
	UFUNCTION(BlueprintNativeEvent)
	void PrimaryFire();
	virtual void PrimaryFire_Implementation();
	/** Only on the player's own machine. */
	UFUNCTION(BlueprintNativeEvent)
	void PrimaryFireRelease();
	virtual void PrimaryFireRelease_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void SecondaryFire();
	virtual void SecondaryFire_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void Scroll(int32 delta);
	virtual void Scroll_Implementation(int32 delta);
	/** A key of the hotbar. True if the state took it. */
	virtual bool OnShortcutPressed(int32 shortcutIndex) { return false; }
	/** After its mapping context. */
	virtual void BindInputActions(UQPEnhancedInputComponent* inputComponent);
	void ClearInputActions(UQPEnhancedInputComponent* inputComponent);

	// Modes: several ways to do it.

	UFUNCTION(BlueprintNativeEvent)
	void GetSupportedBuildModes(TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const;
	virtual void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const {}
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPBuildGunModeDescriptor> GetInitialBuildGunMode() const;
	virtual TSubclassOf<UQPBuildGunModeDescriptor> GetInitialBuildGunMode_Implementation() const { return nullptr; }
	UFUNCTION(BlueprintNativeEvent)
	void OnBuildGunModeChanged(TSubclassOf<UQPBuildGunModeDescriptor> newMode);
	virtual void OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode) {}
	UFUNCTION(BlueprintPure)
	bool IsCurrentBuildGunMode(TSubclassOf<UQPBuildGunModeDescriptor> buildMode) const;
	/** How far the gun reaches; not above 0: as far as ever. */
	UFUNCTION(BlueprintNativeEvent)
	float GetBuildGunRangeOverride() const;
	virtual float GetBuildGunRangeOverride_Implementation() const { return -1.f; }

	// Sampling: once more what the player looks at.

	UFUNCTION(BlueprintNativeEvent)
	void BuildSamplePressed();
	virtual void BuildSamplePressed_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void BuildSampleRelease();
	virtual void BuildSampleRelease_Implementation() {}
	UFUNCTION(BlueprintNativeEvent)
	void OnRecipeSampled(TSubclassOf<UQPRecipe> recipe);
	virtual void OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe) {}
	UFUNCTION(BlueprintNativeEvent)
	void OnCustomizationsSampled();
	virtual void OnCustomizationsSampled_Implementation() {}

	// Some states act only after the button was held for a while.

	UFUNCTION(BlueprintPure)
	bool HasBuildGunDelay() const { return mActionDelay > 0; }
	virtual bool CanBeginBuildGunDelay() const { return true; }
	UFUNCTION()
	virtual void BeginBuildGunDelay();
	UFUNCTION()
	virtual void ResetBuildGunDelay();
	/** From 0 to 1. */
	UFUNCTION(BlueprintPure)
	float GetBuildGunDelayPercentage() const;
	UFUNCTION(BlueprintPure)
	bool BuildGunDelayIsComplete() const { return HasBuildGunDelay() && GetBuildGunDelayPercentage() == 1.f; }
	UFUNCTION(BlueprintPure)
	FText GetBuildGunDelayMessage() const { return mActionMessage; }

protected:
	virtual bool CanSampleBuildings() const { return false; }
	/** Whole ones, as they were placed. */
	virtual bool CanSampleBlueprints() const { return false; }
	virtual bool CanSampleCustomizations() const { return false; }
	virtual bool IsValidBuildingSample(AQPBuildable* buildable) const;
	virtual bool IsValidVehicleSample(const AQPVehicle* vehicle) const;
	/** Of a building or a vehicle; null for everything else. */
	static TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor(const AActor* actor);

	/** Buildings without actors get some around what the gun points at, until the state ends. */
	void BeginConvertingInstances(float radius);
	/** Follows the gun. Every frame. */
	void ConvertInstancesAtAim() const;

	// Server: the world's statistics. What is replaced counts on both sides.

	void CountBuilt(const TArray<AActor*>& built) const;
	void CountDismantled(TSubclassOf<AActor> type) const;

	/** "(net mode) name::what", as all log lines of states begin. */
	FString Describe(const TCHAR* what) const;

	/** Its keys, while it is the present state. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	/** Seconds; 0 = at once. */
	UPROPERTY(EditDefaultsOnly)
	float mActionDelay = 0;
	/** What the player reads meanwhile. */
	UPROPERTY(EditDefaultsOnly)
	FText mActionMessage;

private:
	/** Null when what was hit cannot be copied. */
	TSubclassOf<UQPRecipe> GetRecipeToSample(const FHitResult& hit) const;
	/** False: what was hit belongs to none that is stored. */
	bool SampleBlueprint();
	void EndConvertingInstances();

	/** Stands where the gun points. Null while buildings without actors are switched off. */
	UPROPERTY()
	TObjectPtr<AActor> mInstanceConverterInstigator;
	/** Of the world's real time; 0 = the button is up. */
	float mDelayStartTime = 0;
	bool mIsActive = false;
};
