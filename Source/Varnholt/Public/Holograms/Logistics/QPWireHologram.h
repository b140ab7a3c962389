#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "Power/QPBuildableWire.h"
#include "QPWireHologram.generated.h"

class AQPPowerPoleHologram;
class AQPPowerPoleWallHologram;
enum class EPowerConnectionType : uint8;

/**
 * The preview of a wire. The first click fastens one end, the second the other.
 *
 * Where there is nothing to fasten the second end to, it brings a pole along: one that stands, or one that hangs on the wall. Previews of
 * poles that part a wire carry two of these as children and set their ends.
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
	/** With a pole on a wall. */
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** To a connection, or with a pole on the ground. */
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
	/** By the pole that comes along. */
	bool ShouldActorBeConsideredForGuidelines(const AActor* actor) const override;

	UQPCircuitConnectionComponent* GetConnection(int32 index) const { return mConnections[index]; }
	/** Other indices than 0 and 1 change nothing. */
	void SetConnection(int32 index, UQPCircuitConnectionComponent* connection);
	/** It is one half of a wire that a pole parts, and will be like that: fastened to one of its ends, and to the pole. */
	void BecomeHalfOf(AQPBuildableWire* parted, int32 end, UQPCircuitConnectionComponent* atPole);
	/** 0 while an end is missing. */
	float GetLength() const;
	UFUNCTION(BlueprintPure)
	bool IsPowerTowerWire() const;
	UFUNCTION(BlueprintPure)
	AQPBuildableHologram* GetActiveAutomaticPoleHologram() const { return mActivePoleHologram; }
	UFUNCTION(BlueprintImplementableEvent)
	void OnAutomaticPoleDisableToggle(bool disabled);

protected:
	/** Wires hang over whatever is there. */
	void CheckClearance(const FVector& locationOffset) override {}
	void CheckValidPlacement() override;
	void CheckLength();
	/** Whether wires fit where they end. */
	void CheckValidSnap();
	void CheckBlueprintCommingling() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPCircuitConnectionComponent> mConnections[2];
	/** The end that is being placed. */
	UPROPERTY(Replicated)
	int32 mCurrentConnection = 0;
	/** Of the first end; zero while that is open. */
	UPROPERTY(Replicated)
	FVector mStartLocation = FVector::ZeroVector;
	UPROPERTY(CustomSerialization)
	TObjectPtr<AQPBuildableWire> mUpgradeTarget;
	UPROPERTY()
	TObjectPtr<AQPBuildableWire> mPartedWire;

	// Poles that come along. They are made when the first end is fastened, and at most one of them is enabled.

	UPROPERTY(Replicated)
	TObjectPtr<AQPPowerPoleHologram> mPowerPole;
	UPROPERTY(Replicated)
	TObjectPtr<AQPPowerPoleWallHologram> mPowerPoleWall;
	UPROPERTY()
	TObjectPtr<AQPBuildableHologram> mActivePoleHologram;
	/** Where the wire ends on that one. */
	UPROPERTY()
	TObjectPtr<UQPCircuitConnectionComponent> mActiveSnapConnection;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerPoleRecipe;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPRecipe> mDefaultPowerPoleWallRecipe;

	UPROPERTY()
	TSubclassOf<UQPCircuit> mCircuitType;
	/** One for each strand. */
	UPROPERTY()
	TArray<FWireInstance> mWireInstances;

private:
	bool IsPlacingSecondEnd() const { return mCurrentConnection != 0; }
	/** Whether wires of that kind may be fastened there, if the other one is their other end. */
	bool CanTakeWire(const UQPCircuitConnectionComponent* connection, const UQPCircuitConnectionComponent* otherEnd,
		EPowerConnectionType type) const;
	/** Both may be anything in a player's message. */
	bool DoEndsMatch() const;
	/** The nearest under the aim that a wire of that kind may be fastened to. */
	UQPCircuitConnectionComponent* FindOverlappingCircuitConnectionComponent(const FVector& location, const AActor* actor,
		const UQPCircuitConnectionComponent* ignored, EPowerConnectionType type) const;
	/** Where a pole would come to stand in one that is there already: players who miss that by a hand's breadth mean it. */
	UQPCircuitConnectionComponent* FindSocketInPlaceOf(const AQPPowerPoleWallHologram& pole) const;
	/** Shows what the player aims at. True when the wire may end there. */
	bool TakeConnection(UQPCircuitConnectionComponent* found);
	void SetActiveAutomaticPoleHologram(AQPBuildableHologram* pole);
	void StandOnAutomaticPole(const FHitResult& hitResult, const FRotator& rotation);
	void SpawnAutomaticPoles();
	template <typename T>
	void SpawnAutomaticPole(TObjectPtr<T>& out_pole, const TCHAR* name, TSubclassOf<UQPRecipe> recipe, const AActor* turnedLike);

	void StretchWires(const UQPCircuitConnectionComponent* end);
	void UpdateWireMeshes();
	UStaticMeshComponent* CreateNewWireMesh();

	// The builder is told at the poles how many wires still fit.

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
