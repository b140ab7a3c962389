#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "Power/QPBuildableWire.h"
#include "QPWireHologram.generated.h"

class AQPPowerPoleHologram;
class AQPPowerPoleWallHologram;
enum class EPowerConnectionType : uint8;

/**
 * Preview of a wire. The first click connects one end, the second click the other end.
 *
 * If there is no connection for the second end, a pole is built with the wire, either on the ground or on a wall. When a pole is placed
 * into an existing wire, the preview of the pole has two wire previews as children, and sets their ends.
 */
UCLASS()
class VARNHOLT_API AQPWireHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	AQPWireHologram();

	void BeginPlay() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	float GetBuildGunRangeOverride_Implementation() const override;
	bool ShouldBuildGunHitWireMeshes() const override { return mCurrentConnection == 0; }
	bool TryUpgrade(const FHitResult& hitResult) override;
	/** Snaps to the wall at which the player aims. A wall pole is built there together with the wire. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Snaps to a connection. If there is none, previews a new pole that is built together with the wire. */
	void SetHologramLocationAndRotation(const FHitResult& hitResult) override;
	void PostHologramPlacement(const FHitResult& hitResult) override;
	void OnInvalidHitResult() override;
	bool DoMultiStepPlacement(bool isInputFromARelease) override;
	void ScrollRotate(int32 delta, int32 step) override;
	AActor* GetUpgradedActor() const override { return mUpgradeTarget; }
	AActor* Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID) override;
	int32 GetBaseCostMultiplier() const override;
	bool CanNudgeHologram() const override { return false; }
	AQPHologram* GetNudgeHologramTarget() override { return mActivePoleHologram; }
	void PostConstructMessageDeserialization() override;
	/** Returns the result of the pole that is built together with the wire. False if there is no such pole. */
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;

	UQPCircuitConnectionComponent* GetConnection(int32 index) const { return mConnections[index]; }
	/** Ignores indices other than 0 and 1. */
	void SetConnection(int32 index, UQPCircuitConnectionComponent* connection);
	/** Used when a new pole splits the wire `parted`. This preview becomes the half between `end` and the pole. */
	void BecomeHalfOf(AQPBuildableWire* parted, int32 end, UQPCircuitConnectionComponent* atPole);
	/** In cm. 0 until both ends are set. */
	float GetLength() const;
	UFUNCTION(BlueprintPure)
	bool IsPowerTowerWire() const;
	UFUNCTION(BlueprintPure)
	AQPBuildableHologram* GetActiveAutomaticPoleHologram() const { return mActivePoleHologram; }
	UFUNCTION(BlueprintImplementableEvent)
	void OnAutomaticPoleDisableToggle(bool disabled);

protected:
	/** Does nothing, because wires may hang over anything. */
	void CheckClearance(const FVector& locationOffset) override {}
	void CheckValidPlacement() override;
	void CheckLength();
	/** Adds disqualifiers if a wire cannot be connected at its ends. */
	void CheckValidSnap();
	void CheckBlueprintCommingling() override;
	bool MayAddChild(FName childName, const AQPHologram& child) const override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPCircuitConnectionComponent> mConnections[2];
	/** Index of the end that is being placed */
	UPROPERTY(Replicated)
	int32 mCurrentConnection = 0;
	/** Location of the first end. Zero until it is placed. */
	UPROPERTY(Replicated)
	FVector mStartLocation = FVector::ZeroVector;
	UPROPERTY(CustomSerialization)
	TObjectPtr<AQPBuildableWire> mUpgradeTarget;
	UPROPERTY()
	TObjectPtr<AQPBuildableWire> mPartedWire;

	// Automatic poles. They are spawned when the first end is placed, and at most one of them is enabled.

	UPROPERTY(Replicated)
	TObjectPtr<AQPPowerPoleHologram> mPowerPole;
	UPROPERTY(Replicated)
	TObjectPtr<AQPPowerPoleWallHologram> mPowerPoleWall;
	UPROPERTY()
	TObjectPtr<AQPBuildableHologram> mActivePoleHologram;
	/** Connection of mActivePoleHologram to which the wire leads */
	UPROPERTY()
	TObjectPtr<UQPCircuitConnectionComponent> mActiveSnapConnection;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerPoleRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerPoleWallRecipe;

	UPROPERTY()
	TSubclassOf<UQPCircuit> mCircuitType;
	/** One for each strand */
	UPROPERTY()
	TArray<FWireInstance> mWireInstances;

private:
	bool IsPlacingSecondEnd() const { return mCurrentConnection != 0; }
	/** Returns true if a wire of that type can lead from the connection to otherEnd. */
	bool CanTakeWire(const UQPCircuitConnectionComponent* connection, const UQPCircuitConnectionComponent* otherEnd,
		EPowerConnectionType type) const;
	/** Returns true if one wire can connect both ends. Needed because a client can send any connections. */
	bool DoEndsMatch() const;
	/** Returns the connection of `actor` nearest to `location` that can take a wire of this type, or null. */
	UQPCircuitConnectionComponent* FindOverlappingCircuitConnectionComponent(const FVector& location, const AActor* actor,
		const UQPCircuitConnectionComponent* ignored, EPowerConnectionType type) const;
	/** Returns a connection of the pole that already stands where `pole` would be built, or null. */
	UQPCircuitConnectionComponent* FindSocketInPlaceOf(const AQPPowerPoleWallHologram& pole) const;
	/** Connects the first end to the new building if another player has replaced the pole or machine there. */
	void SnapToNewStart();
	/** Selects the connection `found` and shows it to the player. Returns true if the connection has space for another wire. */
	bool TakeConnection(UQPCircuitConnectionComponent* found);
	void SetActiveAutomaticPoleHologram(AQPBuildableHologram* pole);
	void StandOnAutomaticPole(const FHitResult& hitResult, const FRotator& rotation);
	void SpawnAutomaticPoles();
	template <typename T>
	void SpawnAutomaticPole(TObjectPtr<T>& out_pole, const TCHAR* name, TSubclassOf<UQPRecipe> recipe, const AActor* turnedLike);

	void StretchWires(const UQPCircuitConnectionComponent* end);
	void UpdateWireMeshes();
	UStaticMeshComponent* CreateNewWireMesh();

	// Outlines of the poles, which show the player how many more wires fit

	AQPCharacterPlayer* GetLocalBuilder() const;
	void StartLookAtBuilding(UQPCircuitConnectionComponent* connection) const;
	void StartLookAtTooManyConnectionsBuilding(UQPCircuitConnectionComponent* connection) const;
	void StopLookAtBuilding() const;

	float mMaxLength = 0.f;
	float mMaxPowerTowerLength = 0.f;
	float mLengthPerCost = 0.f;
	bool mCanPlaceAutomaticPole = false;
	bool mCanPlaceAutomaticWallPole = false;
};
