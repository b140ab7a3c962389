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

/** A state of the build gun: menu, build, dismantle or paint. The current state handles the player's input. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPBuildGunState : public UObject
{
	GENERATED_BODY()
public:
	// Networking. Remote calls of the state are sent through the build gun, because the gun has a network connection to its player.

	UWorld* GetWorld() const override;
	bool IsSupportedForNetworking() const override { return true; }
	int32 GetFunctionCallspace(UFunction* function, FFrame* stack) override;
	bool CallRemoteFunction(UFunction* function, void* parameters, FOutParmRec* outParameters, FFrame* stack) override;

	UFUNCTION(BlueprintPure)
	AQPBuildGun* GetBuildGun() const;
	UFUNCTION(BlueprintPure)
	bool HasAuthority() const;
	AQPPlayerState* GetPlayerState() const;
	/** True between `BeginState` and `EndState`. */
	UFUNCTION(BlueprintPure)
	bool IsActive() const { return mIsActive; }

	// Events from the gun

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
	/** Called only on the player's computer. */
	UFUNCTION(BlueprintNativeEvent)
	void PrimaryFireRelease();
	virtual void PrimaryFireRelease_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void SecondaryFire();
	virtual void SecondaryFire_Implementation();
	UFUNCTION(BlueprintNativeEvent)
	void Scroll(int32 delta);
	virtual void Scroll_Implementation(int32 delta);
	/** Called for a hotbar key. Returns true if the state handled it. */
	virtual bool OnShortcutPressed(int32 shortcutIndex) { return false; }
	/** Binds the mapping context of the state. Overrides call Super and then bind their actions. */
	virtual void BindInputActions(UQPEnhancedInputComponent* inputComponent);
	void ClearInputActions(UQPEnhancedInputComponent* inputComponent);

	// Modes of the state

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
	/** Returns the range of the gun in cm. If it is zero or less, the default range is used. */
	UFUNCTION(BlueprintNativeEvent)
	float GetBuildGunRangeOverride() const;
	virtual float GetBuildGunRangeOverride_Implementation() const { return -1.f; }

	// Sampling: the gun selects the recipe of what the player looks at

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

	// Delay: some states act only after the button was held for a while

	UFUNCTION(BlueprintPure)
	bool HasBuildGunDelay() const { return mActionDelay > 0; }
	virtual bool CanBeginBuildGunDelay() const { return true; }
	UFUNCTION()
	virtual void BeginBuildGunDelay();
	UFUNCTION()
	virtual void ResetBuildGunDelay();
	/** Progress of the delay, from 0 to 1 */
	UFUNCTION(BlueprintPure)
	float GetBuildGunDelayPercentage() const;
	UFUNCTION(BlueprintPure)
	bool BuildGunDelayIsComplete() const { return HasBuildGunDelay() && GetBuildGunDelayPercentage() == 1.f; }
	UFUNCTION(BlueprintPure)
	FText GetBuildGunDelayMessage() const { return mActionMessage; }

protected:
	virtual bool CanSampleBuildings() const { return false; }
	/** Returns true if the state samples placed blueprints as a whole instead of single buildings. */
	virtual bool CanSampleBlueprints() const { return false; }
	virtual bool CanSampleCustomizations() const { return false; }
	virtual bool IsValidBuildingSample(AQPBuildable* buildable) const;
	virtual bool IsValidVehicleSample(const AQPVehicle* vehicle) const;
	/** Returns null if the actor is neither a building nor a vehicle. */
	static TSubclassOf<UQPItemDescriptor> GetBuiltWithDescriptor(const AActor* actor);

	/** Starts to spawn temporary actors for lightweight buildings near the player's aim. Ends when the gun leaves this state. */
	void BeginConvertingInstances(float radius);
	/** Moves the area of the temporary actors to the player's aim. Called every frame. */
	void ConvertInstancesAtAim() const;

	// Server: updates the statistics of the world. A replacement counts as one building built and one dismantled.

	void CountBuilt(const TArray<AActor*>& built) const;
	void CountDismantled(TSubclassOf<AActor> type) const;

	/** Returns the beginning of a log line, such as "(NM_Client) BuildGun_BuildState::BeginState". `what` is the function name. */
	FString Describe(const TCHAR* what) const;

	/** Input mapping context that is active while this is the current state */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UInputMappingContext> mMappingContext;
	/** Time in seconds for which the button has to be held. If 0, the action runs immediately. */
	UPROPERTY(EditDefaultsOnly)
	float mActionDelay = 0;
	/** Text that the player sees during the delay */
	UPROPERTY(EditDefaultsOnly)
	FText mActionMessage;

private:
	/** Returns null if the building or vehicle cannot be sampled. */
	TSubclassOf<UQPRecipe> GetRecipeToSample(const FHitResult& hit) const;
	/** Selects the blueprint of the building at the player's aim. Returns false without a blueprint, or if it was deleted. */
	bool SampleBlueprint();
	void EndConvertingInstances();

	/**
	 * Helper actor at the player's aim. Lightweight buildings around it get temporary actors. Null if lightweight buildings are disabled.
	 */
	UPROPERTY()
	TObjectPtr<AActor> mInstanceConverterInstigator;
	/** Real time, in seconds, at which the player pressed the button for a delayed action. 0 while it is not held. */
	double mDelayStartTime = 0;
	bool mIsActive = false;
};
