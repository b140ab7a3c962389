#pragma once

#include "Blueprints/BlueprintProxyBoxes.h"
#include "BuildGun/QPBuildGunState.h"
#include "GameFramework/Actor.h"
#include "Buildables/QPDismantleHelpers.h"
#include "QPBuildGunStateDismantle.generated.h"

class AQPBuildable;
class UQPBlueprintDescriptor;
class UQPBuildGunStateDismantle;
class UQPConstructDisqualifier;
class UQPInventoryComponent;
class UQPItemDescriptor;
class USphereComponent;
struct FInputActionValue;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnPeekRefundsChanged, UQPBuildGunStateDismantle*, dismantleGun);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnPendingDismantleActorsChanged);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnMultiDismantleStateChanged, bool, newValue);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_ThreeParams(FOnDismantleFilterChanged, TSubclassOf<AActor>, inClass,
	TSubclassOf<UQPItemDescriptor>, inDesc, UQPBlueprintDescriptor*, inBlueprint);

/** Buildings of one class without actors, by their numbers: the temporary actors of a client are its own. */
USTRUCT()
struct FDismantleLightweightBundle
{
	GENERATED_BODY()

	UPROPERTY()
	TSubclassOf<AQPBuildable> BuildableClass;
	UPROPERTY()
	TArray<int32> RemovalIndices;
};

/**
 * Takes down what the player points at, or all that the player has gathered first.
 *
 * The player's own machine chooses and shows what that would give back; the server does it, with all that belongs to it.
 */
UCLASS()
class VARNHOLT_API UQPBuildGunStateDismantle : public UQPBuildGunState
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	void BeginState_Implementation() override;
	void EndState_Implementation() override;
	void TickState_Implementation(float deltaTime) override;
	void PrimaryFire_Implementation() override;
	void SecondaryFire_Implementation() override;
	void BindInputActions(UQPEnhancedInputComponent* inputComponent) override;
	void OnRecipeSampled_Implementation(TSubclassOf<UQPRecipe> recipe) override;
	void GetSupportedBuildModes_Implementation(TArray<TSubclassOf<UQPBuildGunModeDescriptor>>& out_buildModes) const override;
	TSubclassOf<UQPBuildGunModeDescriptor> GetInitialBuildGunMode_Implementation() const override;
	void OnBuildGunModeChanged_Implementation(TSubclassOf<UQPBuildGunModeDescriptor> newMode) override;
	bool CanBeginBuildGunDelay() const override;
	void BeginBuildGunDelay() override;
	void ResetBuildGunDelay() override;

	/** Server: whether all that is chosen may go. */
	UFUNCTION(BlueprintPure)
	bool CanDismantle() const;
	/** Why it may not. Appends. */
	UFUNCTION(BlueprintCallable)
	void GetDismantleDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleResults) const;
	/** What the player points at, unless it is gathered already. */
	UFUNCTION(BlueprintPure)
	AActor* GetSelectedActor() const { return mCurrentlySelectedActor; }
	UFUNCTION(BlueprintPure)
	FText GetSelectedActorDisplayName() const;

	// Several at once.

	UFUNCTION(BlueprintCallable)
	void SetMultiDismantleState(bool isActive);
	UFUNCTION(BlueprintPure)
	bool IsMultiDismantleActive() const { return mIsMultiDismantleActive; }
	/** What was gathered; else the one that is selected. */
	UFUNCTION(BlueprintPure)
	TArray<AActor*> GetPendingDismantleActors() const;
	UFUNCTION(BlueprintPure)
	int32 GetNumPendingDismantleActors(bool includeAimedAtActor) const;
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumPendingDismantleActors() const { return mMaxNumPendingDismantleActors; }
	UFUNCTION(BlueprintPure)
	bool HasReachedMaxNumPendingDismantleActors() const { return mPendingDismantleActors.Num() >= mMaxNumPendingDismantleActors; }
	/** What the player would get back. */
	UFUNCTION(BlueprintPure)
	TArray<FInventoryStack> GetPeekDismantleRefund() const { return mTotalDismantleRefund; }

	/** Only things of exactly this class, or of the same blueprint, can be chosen. The same again, or null, ends that. */
	UFUNCTION(BlueprintCallable)
	void SetDismantleClassFilter(AActor* actorToFilter);
	UFUNCTION(BlueprintPure)
	TSubclassOf<AActor> GetCurrentDismantleClassFilter() const { return mCurrentDismantleClassFilter; }

	UPROPERTY(BlueprintAssignable)
	FOnPeekRefundsChanged OnPeekRefundsChanged;
	UPROPERTY(BlueprintAssignable)
	FOnPendingDismantleActorsChanged OnPendingDismantleActorsChanged;
	UPROPERTY(BlueprintAssignable)
	FOnMultiDismantleStateChanged OnMultiDismantleStateChanged;
	UPROPERTY(BlueprintAssignable)
	FOnDismantleFilterChanged OnDismantleFilterChanged;

protected:
	bool CanSampleBuildings() const override { return true; }
	bool CanSampleBlueprints() const override { return IsBlueprintMode(); }

	/** The player holds the button. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnStartDismantle();
	UFUNCTION(BlueprintImplementableEvent)
	void OnStopDismantle();

	UFUNCTION(Server, Reliable, WithValidation)
	void Server_DismantleActors(
		const TArray<AActor*>& selectedActors, const TArray<FDismantleLightweightBundle>& lightweightBundles);
	UFUNCTION(Server, Reliable, WithValidation)
	void Server_PeekAtDismantleRefund(const TArray<AActor*>& selectedActors, bool noBuildCostEnabled);
	UFUNCTION(Client, Reliable)
	void Client_NotifyActorsFailedDismantle(const TArray<AActor*>& failedToDismantle);
	/** The same for those without actors. */
	UFUNCTION(Client, Reliable)
	void Client_NotifyLightweightsFailedDismantle(const TArray<FDismantleLightweightBundle>& failedToDismantle);
	UFUNCTION()
	virtual void OnRep_PeekDismantleRefund();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunModeDescriptor> mDefaultDismantleMode;
	/** Takes down whole blueprints, as they were placed. */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunModeDescriptor> mBlueprintDismantleMode;

private:
	UQPInventoryComponent* GetInventory() const;
	/** Whether the player at this machine holds the gun. */
	bool IsLocal() const;
	/** What goes if the player takes down what they aim at: the whole of which that is a part. */
	AActor* FindTarget() const;
	bool IsBlueprintMode() const { return IsCurrentBuildGunMode(mBlueprintDismantleMode); }
	bool CanDismantleActor(AActor* actor) const;
	/** Shows, or shows no longer, that it and all that goes with it are chosen. */
	void SetLookedAt(AActor* actor, bool isLookedAt) const;
	void SetAimedAtActor(AActor* actor);
	void AddPendingDismantleActor(AActor* actor);
	void ClearStaleDismantleActors();
	void ClearPendingSelectedActors();
	void UpdatePeekDismantleRefunds();
	/** Unless an older answer is still on its way: it would be taken for this one. */
	void AskForRefunds();
	void StopWaitingForAnswer();
	void CompileTotalRefunds();
	/** What the next click takes down: what is marked, and what is aimed at, as long as there may be one more. */
	TArray<AActor*> GetChosenActors() const;
	/** Client: takes out those that the server knows by their numbers only. */
	TArray<FDismantleLightweightBundle> BundleLightweights(TArray<AActor*>& actors) const;
	/** Server: players may have walked on since they chose them. Answers those that are too far away now. */
	TArray<AActor*> RemoveOutOfReach(TArray<AActor*>& inout_actors) const;
	/** Where one cannot go, the other stays. Into `out_refunds` goes what it gives. */
	bool DismantleActor(AActor* actor, bool noBuildCost, TArray<FInventoryStack>& out_refunds) const;
	/**
	 * Those of chosen blueprints go however far these reach. Answers where the last one stood.
	 * @param out_failed   gets those that are out of reach
	 */
	FVector DismantleLightweights(const TArray<FDismantleLightweightBundle>& bundles, const TArray<AActor*>& chosen,
		bool noBuildCost, TArray<FInventoryStack>& out_refunds, TArray<FDismantleLightweightBundle>& out_failed) const;
	/** What does not fit lies where the last thing stood. */
	void GiveRefunds(TArray<FInventoryStack> refunds, AActor* lastDismantled, const FVector& lastLocation) const;
	void ShowBlueprintProxies();
	void Input_DismantleMultiSelect(const FInputActionValue& actionValue);
	void Input_SelectBuildingForDismantleFilter(const FInputActionValue& actionValue);

	UPROPERTY(Transient)
	TObjectPtr<AActor> mCurrentlySelectedActor;
	/** Whatever the gun points at. */
	UPROPERTY(Transient)
	TObjectPtr<AActor> mCurrentlyAimedAtActor;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AActor>> mPendingDismantleActors;
	/** The server's last answer. */
	UPROPERTY(Transient, ReplicatedUsing = OnRep_PeekDismantleRefund)
	FDismantleRefunds mPeekDismantleRefund;
	/** With what temporary actors give back: about those the server is not asked. */
	UPROPERTY(Transient)
	TArray<FInventoryStack> mTotalDismantleRefund;
	UPROPERTY()
	TSubclassOf<AActor> mCurrentDismantleClassFilter;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mCurrentDismantleBlueprintFilter;
	UPROPERTY()
	TSubclassOf<UQPBuildGunModeDescriptor> mCurrentDismantleMode;
	/** Finds the placed blueprints in reach, while whole ones are taken down. */
	UPROPERTY()
	TObjectPtr<USphereComponent> mBlueprintProxyDetector;
	FBlueprintProxyBoxes mBlueprintProxyVisualMeshes;
	int32 mMaxNumPendingDismantleActors = 0;
	bool mIsMultiDismantleActive = false;
	/** The sweep takes away what was gathered. */
	bool mIsMultiDeselecting = false;
	bool mIsClearingPendingActors = false;
	/** Something else is chosen than when the server was asked. */
	bool mHasToAsk = false;
	/** Until then the server may still answer. 0 once it has. */
	double mAnswerDeadline = 0;
};
