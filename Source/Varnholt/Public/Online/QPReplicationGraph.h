#pragma once

#include "ReplicationGraph.h"
#include "UObject/SoftObjectPtr.h"
#include "QPReplicationGraph.generated.h"

class AQPCharacterPlayer;
class AQPConveyorChainActor;
class AQPEquipment;
class AQPFoliagePickup;
class AQPLocomotive;
class AQPPlayerController;
class AQPTrainReplicationActor;
class IQPReplicationDependencyActorInterface;
class UQPReplicationGraphNode_AlwaysRelevantWithDormancy;
class UQPReplicationGraphNode_ConditionallyAlwaysRelevant;
class UQPReplicationGraphNode_PlayerStateFrequencyLimiter;

/** Defines to which players the actors of a class are replicated. Determines their node in the replication graph. */
enum EClassRepPolicy : uint8
{
	/** Not added to a common node. May still be replicated together with another actor or by a player's own node. */
	CRP_NotRouted,
	/** Replicated to all players. If the actor is in a streaming level, only to players for whom that level is visible. */
	CRP_RelevantAllConnections,
	/** Replicated to a player while IsNetRelevantFor of the actor returns true for this player. */
	CRP_ConditionalRelevant,

	// Replicated to players near the actor

	CRP_Spatialize_Static,
	CRP_Spatialize_Dynamic,
	/** Same as CRP_Spatialize_Static while the actor is dormant, and as CRP_Spatialize_Dynamic otherwise. */
	CRP_Spatialize_Dormancy,
	/** Replicated more often to players who are closer, or who look at the actor. */
	CRP_Spatialize_Prioritized,
	/** Used for pipelines, in spite of the name. They have their own grid, because there are very many. */
	CRP_Spatialize_ConveyorFrequency,
};

/**
 * Decides which actors are replicated to which clients, by class, location and owner. Other modules can call RegisterCustomClassRepPolicy
 * for their classes.
 */
UCLASS()
class VARNHOLT_API UQPReplicationGraph : public UReplicationGraph
{
	GENERATED_BODY()
public:
	void InitGlobalActorClassSettings() override;
	void InitGlobalGraphNodes() override;
	void InitConnectionGraphNodes(UNetReplicationGraphConnection* connectionManager) override;
	void AddNetworkActor(AActor* actor) override;
	void RouteAddNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo) override;
	void RouteRemoveNetworkActorToNodes(const FNewReplicatedActorInfo& actorInfo) override;
	void ResetGameWorldState() override;

	/** Sets the policy of a class in graphs created later. Ignored if the class is not loaded when a graph is created. */
	static void RegisterCustomClassRepPolicy(const TSoftClassPtr<AActor>& actorClass, EClassRepPolicy policy);
	/** Reads the settings from the default object. Does nothing if the class is not an actor class. */
	void InitClassReplicationInfo(
		FClassReplicationInfo& info, UClass* actorClass, bool spatialize, int32 serverMaxTickRate) const;

	/**
	 * Returns the actors that are relevant for all players who see the level. Null if there are none.
	 * @param level   package name of the level
	 */
	const FActorRepListRefView* FindStreamingLevelActors(FName level) const
	{
		return mAlwaysRelevantStreamingLevelActors.Find(level);
	}

protected:
	/** Returns the policy of the class or its nearest parent. If there is none, logs a warning and uses CRP_ConditionalRelevant. */
	EClassRepPolicy GetMappingPolicy(UClass* actorClass);
	static bool IsSpatialized(EClassRepPolicy policy) { return policy >= CRP_Spatialize_Static; }

	// Actors that are replicated together with another actor

	void OnCharacterPlayerEquip(AQPCharacterPlayer* character, AQPEquipment* equipment);
	void OnCharacterPlayerUnequip(AQPCharacterPlayer* character, AQPEquipment* equipment);
	void AddPersistentDependencyActor(AQPCharacterPlayer* character, IQPReplicationDependencyActorInterface* dependency);
	void OnCharacterPlayerFoliagePickupSpawned(AQPCharacterPlayer* character, AQPFoliagePickup* foliagePickup);
	void OnPlayerControllerPawnChanged(AQPPlayerController* controller, APawn* oldPawn, APawn* newPawn);
	void OnLocomotivePossessedBy(AQPLocomotive* locomotive, AController* controller);
	void OnLocomotiveUnPossessed(AQPLocomotive* locomotive, AController* controller);
	void OnTrainReplicationActorAdded(AQPTrainReplicationActor* replicationActor);
	void OnTrainReplicationActorRemoved(AQPTrainReplicationActor* replicationActor);

	/** Adds the chain to the grid again, because the grid does not update the location of static actors. */
	void OnConveyorChainMoved(AQPConveyorChainActor* chain);

private:
	/**
	 * Sets a policy for classes that are not in mClassRepNodePolicies yet, based on their default objects. Returns all replicated classes.
	 */
	TArray<UClass*> InitPoliciesByDefaults();
	void InitClassSettings(const TArray<UClass*>& replicatedClasses);
	UReplicationGraphNode_GridSpatialization2D* AddGrid();
	bool IsInOwnWorld(const AActor* actor) const { return actor && actor->GetWorld() == GetWorld(); }

	/** Grid for buildings and most other actors with a location. The exceptions are in the next two grids. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> mGridNode;
	/** Grid for pawns. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> mPrioritizedGridNode;
	/** Grid for pipelines, in spite of the name. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> mConveyorFrequencyNode;
	UPROPERTY()
	TObjectPtr<UQPReplicationGraphNode_AlwaysRelevantWithDormancy> mAlwaysRelevantNode;
	UPROPERTY()
	TObjectPtr<UQPReplicationGraphNode_ConditionallyAlwaysRelevant> mConditionalRelevancyNode;
	UPROPERTY()
	TObjectPtr<UQPReplicationGraphNode_PlayerStateFrequencyLimiter> mPlayerStateNode;

	TMap<FName, FActorRepListRefView> mAlwaysRelevantStreamingLevelActors;
	TClassMap<EClassRepPolicy> mClassRepNodePolicies;
	/** Classes of equipment that is still replicated together with its player after it was unequipped. */
	TSet<UClass*> mPersistentDependencyClasses;

	float mGridCellSize = 50000.f;
	FVector2D mGridSpatialBias = FVector2D(-400000.0, -400000.0);
	float mNumFrequencyBuckets = 4.f;
};
