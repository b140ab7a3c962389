#pragma once

#include "Buildables/QPBuildable.h"
#include "QPBuildableWire.generated.h"

class UQPCircuit;
class UQPCircuitConnectionComponent;
class UStaticMesh;
class UStaticMeshComponent;

/** One strand of a wire. */
USTRUCT()
struct VARNHOLT_API FWireInstance
{
	GENERATED_BODY()

	UPROPERTY(Transient)
	TObjectPtr<UStaticMeshComponent> WireMesh;
	/** Both ends, in the world. */
	UPROPERTY(SaveGame)
	FVector Locations[2];
	/** The same, as the wire sees them. */
	UPROPERTY(SaveGame)
	FVector CachedRelativeLocations[2];
};

/**
 * Joins two circuit connections.
 *
 * Where connections have several places for wires, a strand goes from each place of one to a place of the other, and none crosses another.
 */
UCLASS()
class VARNHOLT_API AQPBuildableWire : public AQPBuildable
{
	GENERATED_BODY()
public:
	AQPBuildableWire();

	static FName GetWireMeshTag() { return TEXT("WireMesh"); }

	void BeginPlay() override;
	void Destroyed() override;
	void Serialize(FArchive& archive) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	/** It lets go at once: whoever takes down what stood at its other end does not get it back again. */
	void Dismantle_Implementation() override;
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	TSoftClassPtr<UQPMaterialEffect_Build> GetBuildEffectTemplate_Implementation() const override;
	TSoftClassPtr<UQPMaterialEffect_Build> GetDismantleEffectTemplate_Implementation() const override { return nullptr; }

	/** Server. False, and a warning, when it cannot. */
	bool Connect(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	void Disconnect();
	/** 0 or 1; null for anything else. */
	UQPCircuitConnectionComponent* GetConnection(int32 index) const;
	FVector GetConnectionLocation(int32 index) const;
	/** Null while the wire does not hang at both ends. */
	UQPCircuitConnectionComponent* GetOppositeConnection(const UQPCircuitConnectionComponent* connection) const;
	float GetLength() const { return mCachedLength; }

	float GetMaxLength() const { return mMaxLength; }
	float GetMaxPowerTowerLength() const { return mMaxPowerTowerLength; }
	float GetLengthPerCost() const { return mLengthPerCost; }
	TSubclassOf<UQPCircuit> GetCircuitType() const { return mCircuitType; }
	/** Of one strand. */
	UStaticMesh* GetWireMesh() const { return mWireMesh; }

	const TArray<FWireInstance>& GetWireInstances() const { return mWireInstances; }
	TArray<UStaticMeshComponent*> GetWireInstanceMeshes() const;
	const FWireInstance* GetWireInstanceForMeshComponent(const UStaticMeshComponent* mesh) const;

	// For previews, too.

	static FWireInstance CreateWireInstance(
		const FVector& firstLocation, const FVector& secondLocation, const FTransform& wireTransform);
	/** Appends a strand for each pair of places. */
	static void CreateWireInstancesBetweenConnections(TArray<FWireInstance>& out_instances,
		const UQPCircuitConnectionComponent* first, const UQPCircuitConnectionComponent* second, const FTransform& wireTransform);
	/** Stretches the strand's mesh between its ends. */
	static void UpdateWireInstanceMesh(const FWireInstance& instance);

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override
	{
		return GetCostMultiplierForLength(mCachedLength, mLengthPerCost);
	}

	/** Between ordinary connections. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxLength = 10000;
	UPROPERTY(EditDefaultsOnly)
	float mMaxPowerTowerLength = 30000;
	/** What its price buys once. */
	UPROPERTY(EditDefaultsOnly)
	float mLengthPerCost = 100;
	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPCircuit> mCircuitType;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UStaticMesh> mWireMesh;

private:
	bool IsConnected() const { return mConnections[0].IsValid() || mConnections[1].IsValid(); }
	UStaticMeshComponent* CreateNewWireMesh();
	void UpdateWireMeshes();
	void DestroyWireInstances();
	/** Measures and draws it anew. */
	UFUNCTION()
	void OnRep_Connections();

	UPROPERTY(ReplicatedUsing = OnRep_Connections)
	TWeakObjectPtr<UQPCircuitConnectionComponent> mConnections[2];
	UPROPERTY(Replicated)
	FVector mConnectionLocations[2];
	UPROPERTY(SaveGame)
	TArray<FWireInstance> mWireInstances;
	UPROPERTY(SaveGame)
	float mCachedLength = 0;
};
