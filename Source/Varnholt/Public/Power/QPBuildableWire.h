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
	/** Both ends in world space. */
	UPROPERTY(SaveGame)
	FVector Locations[2];
	/** Both ends relative to the wire actor. */
	UPROPERTY(SaveGame)
	FVector CachedRelativeLocations[2];
};

/**
 * A power line between two circuit connections.
 *
 * If a connection has several attachment points, one strand runs from each point to the other connection. The strands do not cross.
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
	/** Disconnects the wire immediately. Otherwise, dismantling a connected building at the same time would refund the wire again. */
	void Dismantle_Implementation() override;
	void StartIsLookedAtForDismantle_Implementation(AQPCharacterPlayer* byCharacter) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	TSoftClassPtr<UQPMaterialEffect_Build> GetBuildEffectTemplate_Implementation() const override;
	TSoftClassPtr<UQPMaterialEffect_Build> GetDismantleEffectTemplate_Implementation() const override { return nullptr; }

	/** Returns false and logs a warning on failure. Server only: on clients, does nothing and returns true. */
	bool Connect(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second);
	void Disconnect();
	/** Returns null unless the index is 0 or 1. */
	UQPCircuitConnectionComponent* GetConnection(int32 index) const;
	FVector GetConnectionLocation(int32 index) const;
	/** Null unless both ends are connected. */
	UQPCircuitConnectionComponent* GetOppositeConnection(const UQPCircuitConnectionComponent* connection) const;
	float GetLength() const { return mCachedLength; }

	float GetMaxLength() const { return mMaxLength; }
	float GetMaxPowerTowerLength() const { return mMaxPowerTowerLength; }
	float GetLengthPerCost() const { return mLengthPerCost; }
	TSubclassOf<UQPCircuit> GetCircuitType() const { return mCircuitType; }
	/** Mesh of one strand (FWireInstance). */
	UStaticMesh* GetWireMesh() const { return mWireMesh; }

	const TArray<FWireInstance>& GetWireInstances() const { return mWireInstances; }
	TArray<UStaticMeshComponent*> GetWireInstanceMeshes() const;
	const FWireInstance* GetWireInstanceForMeshComponent(const UStaticMeshComponent* mesh) const;

	// Strands: the single lines of a wire, each with its own mesh. Holograms use these functions as well.

	static FWireInstance CreateWireInstance(
		const FVector& firstLocation, const FVector& secondLocation, const FTransform& wireTransform);
	/** Appends the strands between the attachment points of two connections. Each attachment point gets at most one strand. */
	static void CreateWireInstancesBetweenConnections(TArray<FWireInstance>& out_instances,
		const UQPCircuitConnectionComponent* first, const UQPCircuitConnectionComponent* second, const FTransform& wireTransform);
	/** Stretches the strand's mesh between its ends. */
	static void UpdateWireInstanceMesh(const FWireInstance& instance);

protected:
	int32 GetDismantleRefundReturnsMultiplier() const override
	{
		return GetCostMultiplierForLength(mCachedLength, mLengthPerCost);
	}

	/** In cm. mMaxPowerTowerLength applies instead if one end is at a power tower. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxLength = 10000;
	UPROPERTY(EditDefaultsOnly)
	float mMaxPowerTowerLength = 30000;
	/** Length of wire that the recipe's cost pays for, in cm. */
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
	/** Updates the length of the wire and recreates its meshes. Also called directly on the server. */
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
