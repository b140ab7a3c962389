#pragma once

#include "Buildables/QPBuildable.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "QPBuildableRailroadSignal.generated.h"

class UQPColoredInstanceMeshProxy;
class UQPRailroadTrackConnectionComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRailroadSignalAspectChanged, ERailroadSignalAspect, newAspect);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnRailroadBlockValidationChanged, ERailroadBlockValidation, newValidation);

/**
 * A signal where tracks meet. It shows trains whether they may enter the signal block, which is the group of tracks after the signal.
 *
 * The signal gets its block when the track graph is rebuilt. Aspect, validation and lamps are replicated to clients.
 */
UCLASS()
class VARNHOLT_API AQPBuildableRailroadSignal : public AQPBuildable, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPBuildableRailroadSignal();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	void PreUpgrade_Implementation() override { DisconnectSignal(); }
	void Dismantle_Implementation() override;
	/** Refunded items appear beside the track, at the pole of the signal. */
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	bool ShouldBeConsideredForBase_Implementation() override { return false; }

	// Trains reach the signal at the guarded connections, and leave it at the observed ones.

	void AddGuardedConnection(UQPRailroadTrackConnectionComponent* connection);
	void AddObservedConnection(UQPRailroadTrackConnectionComponent* connection);
	/** Ends of the tracks that lead to the signal. Trains on these tracks obey the signal. */
	UFUNCTION(BlueprintPure)
	TArray<UQPRailroadTrackConnectionComponent*> GetGuardedConnections() const;
	/** Track connections at which trains continue after they have passed the signal. The signal's block begins here. */
	UFUNCTION(BlueprintPure)
	TArray<UQPRailroadTrackConnectionComponent*> GetObservedConnections() const;
	bool HasValidConnections() const { return !mGuardedConnections.IsEmpty() && !mObservedConnections.IsEmpty(); }

	// Displayed state, available on server and clients

	UFUNCTION(BlueprintPure)
	ERailroadSignalAspect GetAspect() const { return mAspect; }
	UFUNCTION(BlueprintPure)
	ERailroadBlockValidation GetBlockValidation() const { return mBlockValidation; }
	/** Value that is passed to the signal's material. It determines which lamps are lit. */
	UFUNCTION(BlueprintPure)
	int32 GetVisualState() const { return mVisualState; }
	UPROPERTY(BlueprintAssignable)
	FOnRailroadSignalAspectChanged mOnAspectChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnRailroadBlockValidationChanged mOnBlockValidationChangedDelegate;

	// Properties, valid only on the server

	/** True if several trains may share the block on paths that do not cross. */
	UFUNCTION(BlueprintPure)
	bool IsPathSignal() const { return mIsPathSignal; }
	/** True if there is also a signal for the opposite direction at this place. */
	UFUNCTION(BlueprintPure)
	bool IsBiDirectional() const { return mIsBiDirectional; }
	TWeakPtr<FQPRailroadSignalBlock> GetObservedBlock() const { return mObservedBlock; }
	UFUNCTION(BlueprintPure)
	bool HasObservedBlock() const { return mObservedBlock.IsValid(); }

	// Significance

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	void GainedSignificance_Native() override;
	void LostSignificance_Native() override;
	float GetSignificanceRange() override { return mSignificanceRange; }
	UFUNCTION(BlueprintPure)
	bool IsSignificant() const { return mIsSignificant; }

protected:
	void OnBuildEffectFinished() override;
	void OnBuildEffectActorFinished() override;

	UFUNCTION(BlueprintImplementableEvent)
	void OnVisualStateChanged();
	UFUNCTION(BlueprintImplementableEvent)
	void OnDrawDebugVisualState();

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UQPColoredInstanceMeshProxy> mSignalComponent;
	/** True if the Blueprint shows the state as text. The signal is then updated even if no player is near. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mDrawDebugVisualState = false;
	UPROPERTY(EditDefaultsOnly, SaveGame)
	bool mIsPathSignal = false;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 75000;

private:
	friend class AQPRailroadSubsystem;

	/** Removes track connections that no longer exist, and adds those that were connected at the signal since the last call. */
	void UpdateConnections();
	/** Returns false if all tracks at the signal have been dismantled. */
	bool HasTrack() const;
	/** Connects the signal to a new track after its old ones were dismantled. Returns false if the track ends elsewhere. */
	bool TryJoin(UQPRailroadTrackConnectionComponent* end);
	/** Sets the block behind the signal. OnBlockChanged is then called when its tracks change, or trains enter, leave or reserve it. */
	void SetObservedBlock(const TWeakPtr<FQPRailroadSignalBlock>& block);
	void OnBlockChanged();
	void UpdateAspect();
	void UpdateBlockValidation();
	void UpdateDirectionality();
	void UpdateVisuals();
	void UpdateVisualsNextTick();
	void ApplyVisualState(int16 state);
	void DisconnectSignal();
	UFUNCTION()
	void OnRep_Aspect() { mOnAspectChangedDelegate.Broadcast(mAspect); }
	UFUNCTION()
	void OnRep_BlockValidation() { mOnBlockValidationChangedDelegate.Broadcast(mBlockValidation); }
	UFUNCTION()
	void OnRep_VisualState();

	/** Only set in saves of older versions. Moved to mGuardedConnections after loading. */
	UPROPERTY(SaveGame)
	TObjectPtr<UQPRailroadTrackConnectionComponent> mOwningConnection;
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>> mGuardedConnections;
	UPROPERTY(SaveGame)
	TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>> mObservedConnections;
	TWeakPtr<FQPRailroadSignalBlock> mObservedBlock;
	FDelegateHandle mBlockChangedHandle;

	UPROPERTY(ReplicatedUsing = OnRep_Aspect)
	ERailroadSignalAspect mAspect = ERailroadSignalAspect::RSA_None;
	UPROPERTY(ReplicatedUsing = OnRep_BlockValidation)
	ERailroadBlockValidation mBlockValidation = ERailroadBlockValidation::RBV_Unvalidated;
	UPROPERTY(SaveGame)
	bool mIsBiDirectional = false;
	UPROPERTY(ReplicatedUsing = OnRep_VisualState)
	int16 mVisualState = 0;
	bool mIsSignificant = false;
	/** ID of the last graph traversal that visited the signal. See AQPRailroadSubsystem::mWalk. */
	uint32 mLastWalk = 0;
};
