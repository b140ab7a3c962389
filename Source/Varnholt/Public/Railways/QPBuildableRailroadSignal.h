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
 * A signal at a joint between tracks. It guards the block behind it and shows the trains before it whether they may go in.
 *
 * The rebuild of its graph gives it its block; from then on it follows the block's changes. Clients hear of aspect, validation and lamps.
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
	/** Beside the track, where the pole stands. */
	FVector GetRefundSpawnLocationAndArea_Implementation(const FVector& aimHitLocation, float& out_radius) const override;
	bool ShouldBeConsideredForBase_Implementation() override { return false; }

	// Its joint. Whoever builds it names one end that trains leave their track by, or enter the block by; the signal finds the others.

	void AddGuardedConnection(UQPRailroadTrackConnectionComponent* connection);
	void AddObservedConnection(UQPRailroadTrackConnectionComponent* connection);
	/** The ends of tracks before it: it faces the trains that leave them there. */
	UFUNCTION(BlueprintPure)
	TArray<UQPRailroadTrackConnectionComponent*> GetGuardedConnections() const;
	/** The ends of tracks behind it, where its block begins. */
	UFUNCTION(BlueprintPure)
	TArray<UQPRailroadTrackConnectionComponent*> GetObservedConnections() const;
	bool HasValidConnections() const { return !mGuardedConnections.IsEmpty() && !mObservedConnections.IsEmpty(); }

	// What it says. Every machine.

	UFUNCTION(BlueprintPure)
	ERailroadSignalAspect GetAspect() const { return mAspect; }
	UFUNCTION(BlueprintPure)
	ERailroadBlockValidation GetBlockValidation() const { return mBlockValidation; }
	/** Which lamps are lit, as a number for its material. */
	UFUNCTION(BlueprintPure)
	int32 GetVisualState() const { return mVisualState; }
	UPROPERTY(BlueprintAssignable)
	FOnRailroadSignalAspectChanged mOnAspectChangedDelegate;
	UPROPERTY(BlueprintAssignable)
	FOnRailroadBlockValidationChanged mOnBlockValidationChangedDelegate;

	// What it is. Server.

	/** Several trains share its block, on ways that do not cross. */
	UFUNCTION(BlueprintPure)
	bool IsPathSignal() const { return mIsPathSignal; }
	/** Another signal faces the trains that come the other way. */
	UFUNCTION(BlueprintPure)
	bool IsBiDirectional() const { return mIsBiDirectional; }
	TWeakPtr<FQPRailroadSignalBlock> GetObservedBlock() const { return mObservedBlock; }
	UFUNCTION(BlueprintPure)
	bool HasObservedBlock() const { return mObservedBlock.IsValid(); }

	// Players near it.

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
	/** For content to show its state as text. It then counts as near. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool mDrawDebugVisualState = false;
	UPROPERTY(EditDefaultsOnly, SaveGame)
	bool mIsPathSignal = false;
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 75000;

private:
	friend class AQPRailroadSubsystem;

	/** Drops ends that are gone, and finds those that have joined. */
	void UpdateConnections();
	/** False: all that met here was taken down. */
	bool HasTrack() const;
	/** The first end that is laid here anew. */
	bool TryJoin(UQPRailroadTrackConnectionComponent* end);
	/** The signal hears of the block's changes; the rebuild tells it when the block is complete. */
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

	/** Older saves have only this one. */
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
	/** The last rebuild that came by. */
	uint32 mLastWalk = 0;
};
