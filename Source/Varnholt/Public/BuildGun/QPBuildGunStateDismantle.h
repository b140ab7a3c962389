#pragma once

#include "Blueprints/BlueprintProxyBoxes.h"
#include "Buildables/QPDismantleHelpers.h"
#include "BuildGun/QPBuildGunState.h"
#include "GameFramework/Actor.h"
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

/** Indices of lightweight buildings of one class. Clients send indices, because these buildings have no actors on the server. */
USTRUCT()
struct FDismantleLightweightBundle
{
	GENERATED_BODY()

	UPROPERTY()
	TSubclassOf<AQPBuildable> BuildableClass;
	UPROPERTY()
	TArray<int32> RemovalIndices;
};

/** Dismantles the selected actors, or the aimed-at one. The player's computer selects them, the server dismantles them. */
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

	/** Returns true if all selected actors can be dismantled. Always false on clients. */
	UFUNCTION(BlueprintPure)
	bool CanDismantle() const;
	UFUNCTION(BlueprintCallable)
	void GetDismantleDisqualifiers(TArray<TSubclassOf<UQPConstructDisqualifier>>& out_dismantleResults) const;
	/** Actor at which the player aims. Null if it was already added to the multi-selection. */
	UFUNCTION(BlueprintPure)
	AActor* GetSelectedActor() const { return mCurrentlySelectedActor; }
	UFUNCTION(BlueprintPure)
	FText GetSelectedActorDisplayName() const;

	UFUNCTION(BlueprintCallable)
	void SetMultiDismantleState(bool isActive);
	UFUNCTION(BlueprintPure)
	bool IsMultiDismantleActive() const { return mIsMultiDismantleActive; }
	/** Returns the selected actors during multi-selection, otherwise the actor at which the player aims. */
	UFUNCTION(BlueprintPure)
	TArray<AActor*> GetPendingDismantleActors() const;
	UFUNCTION(BlueprintPure)
	int32 GetNumPendingDismantleActors(bool includeAimedAtActor) const;
	UFUNCTION(BlueprintPure)
	int32 GetMaxNumPendingDismantleActors() const { return mMaxNumPendingDismantleActors; }
	UFUNCTION(BlueprintPure)
	bool HasReachedMaxNumPendingDismantleActors() const { return mPendingDismantleActors.Num() >= mMaxNumPendingDismantleActors; }
	/** Items that the player will receive for the selected actors */
	UFUNCTION(BlueprintPure)
	TArray<FInventoryStack> GetPeekDismantleRefund() const { return mTotalDismantleRefund; }

	/**
	 * Lets players select only actors like this one: of the same class, or from the same blueprint. Null or a repeated call removes the
	 * filter.
	 */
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

	/** Called when the player starts to hold the button for dismantling. */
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
	/** Like Client_NotifyActorsFailedDismantle, but for lightweight buildings. */
	UFUNCTION(Client, Reliable)
	void Client_NotifyLightweightsFailedDismantle(const TArray<FDismantleLightweightBundle>& failedToDismantle);
	UFUNCTION()
	virtual void OnRep_PeekDismantleRefund();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunModeDescriptor> mDefaultDismantleMode;
	/** Mode in which players dismantle a placed blueprint as a whole */
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPBuildGunModeDescriptor> mBlueprintDismantleMode;

private:
	UQPInventoryComponent* GetInventory() const;
	/** Returns true if a player on this computer holds the gun. */
	bool IsLocal() const;
	/** Returns the aimed-at actor, or its parent building if it has one. In blueprint mode, returns the whole placed blueprint. */
	AActor* FindTarget() const;
	bool IsBlueprintMode() const { return IsCurrentBuildGunMode(mBlueprintDismantleMode); }
	bool CanDismantleActor(AActor* actor) const;
	/** Starts or ends the highlight of the actor, and of everything that is dismantled with it. */
	void SetLookedAt(AActor* actor, bool isLookedAt) const;
	void SetAimedAtActor(AActor* actor);
	void AddPendingDismantleActor(AActor* actor);
	void ClearStaleDismantleActors();
	void ClearPendingSelectedActors();
	void UpdatePeekDismantleRefunds();
	/** Requests the expected refund from the server. Waits for a pending answer first, because two answers could be confused. */
	void AskForRefunds();
	void StopWaitingForAnswer();
	void CompileTotalRefunds();
	/** Returns the actors that the next click dismantles. Includes the aimed-at actor, unless the maximum number is already selected. */
	TArray<AActor*> GetChosenActors() const;
	/** Client: removes the temporary actors of lightweight buildings from the array and returns the indices of these buildings. */
	TArray<FDismantleLightweightBundle> BundleLightweights(TArray<AActor*>& actors) const;
	/** Server: removes the actors that are out of the player's reach, and returns them. */
	TArray<AActor*> RemoveOutOfReach(TArray<AActor*>& inout_actors) const;
	/** Appends the refund to `out_refunds`. Returns false if the actor cannot be dismantled. */
	bool DismantleActor(AActor* actor, bool noBuildCost, TArray<FInventoryStack>& out_refunds) const;
	/**
	 * Dismantles lightweight buildings within the player's reach, and at any distance those of the placed blueprints in `chosen`.
	 * @param out_failed   receives the buildings that are out of reach
	 * @return location of the last dismantled building
	 */
	FVector DismantleLightweights(const TArray<FDismantleLightweightBundle>& bundles, const TArray<AActor*>& chosen,
		bool noBuildCost, TArray<FInventoryStack>& out_refunds, TArray<FDismantleLightweightBundle>& out_failed) const;
	/** Adds the refund to the player's inventory. Items that do not fit are dropped where the last dismantled actor stood. */
	void GiveRefunds(TArray<FInventoryStack> refunds, AActor* lastDismantled, const FVector& lastLocation) const;
	void ShowBlueprintProxies();
	void Input_DismantleMultiSelect(const FInputActionValue& actionValue);
	void Input_SelectBuildingForDismantleFilter(const FInputActionValue& actionValue);

	UPROPERTY(Transient)
	TObjectPtr<AActor> mCurrentlySelectedActor;
	/** Actor at which the player aims, even if it cannot be dismantled */
	UPROPERTY(Transient)
	TObjectPtr<AActor> mCurrentlyAimedAtActor;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AActor>> mPendingDismantleActors;
	/** Latest refund that the server has calculated */
	UPROPERTY(Transient, ReplicatedUsing = OnRep_PeekDismantleRefund)
	FDismantleRefunds mPeekDismantleRefund;
	/**
	 * Refund that is shown to the player. Consists of mPeekDismantleRefund and the refund for lightweight buildings, which the client
	 * calculates itself
	 */
	UPROPERTY(Transient)
	TArray<FInventoryStack> mTotalDismantleRefund;
	UPROPERTY()
	TSubclassOf<AActor> mCurrentDismantleClassFilter;
	UPROPERTY()
	TObjectPtr<UQPBlueprintDescriptor> mCurrentDismantleBlueprintFilter;
	UPROPERTY()
	TSubclassOf<UQPBuildGunModeDescriptor> mCurrentDismantleMode;
	/** Detects the placed blueprints in range. Enabled while whole blueprints are dismantled. */
	UPROPERTY()
	TObjectPtr<USphereComponent> mBlueprintProxyDetector;
	FBlueprintProxyBoxes mBlueprintProxyVisualMeshes;
	int32 mMaxNumPendingDismantleActors = 0;
	bool mIsMultiDismantleActive = false;
	/** True if the multi-selection removes actors from the selection instead of adding them. */
	bool mIsMultiDeselecting = false;
	bool mIsClearingPendingActors = false;
	/** True if the selection has changed since the client last asked the server for the refund. */
	bool mHasToAsk = false;
	/** World time until which an answer of the server may still arrive. 0 if none is pending. */
	double mAnswerDeadline = 0;
};
