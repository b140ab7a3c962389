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

/** Whom the actors of a class concern, and so which node they go to. */
enum EClassRepPolicy : uint8
{
	/** To none: they go with another actor, or a connection has a node for them. */
	CRP_NotRouted,
	/** All players, or all who show the actor's streaming level. */
	CRP_RelevantAllConnections,
	/** Whoever the actor says: it is asked each time. */
	CRP_ConditionalRelevant,

	// Whoever is near.

	CRP_Spatialize_Static,
	CRP_Spatialize_Dynamic,
	/** Static while they sleep. */
	CRP_Spatialize_Dormancy,
	/** The nearer to a player, and the more in view, the more often. */
	CRP_Spatialize_Prioritized,
	/** Pipelines: a grid of their own, since there are so many. */
	CRP_Spatialize_ConveyorFrequency,
};

/**
 * Says which actors the server offers to whom: by class, by place, and by who belongs to whom. The engine's configuration names it for
 * the net driver.
 *
 * A new class needs nothing here if its parent's way suits it, or if its own relevancy flags say enough. Other modules register theirs
 * with RegisterCustomClassRepPolicy.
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

	/** For all graphs that start from now on. The class counts if it is loaded by then. */
	static void RegisterCustomClassRepPolicy(const TSoftClassPtr<AActor>& actorClass, EClassRepPolicy policy);
	/** What the defaults of an actor class say. Changes nothing for any other class. */
	void InitClassReplicationInfo(
		FClassReplicationInfo& info, UClass* actorClass, bool spatialize, int32 serverMaxTickRate) const;

	/** Those that concern all who show their level, by its package. */
	const FActorRepListRefView* FindStreamingLevelActors(FName level) const
	{
		return mAlwaysRelevantStreamingLevelActors.Find(level);
	}

protected:
	/** That of the nearest parent with one. A class without any is asked about each actor from then on, with a warning. */
	EClassRepPolicy GetMappingPolicy(UClass* actorClass);
	static bool IsSpatialized(EClassRepPolicy policy) { return policy >= CRP_Spatialize_Static; }

	// Who goes with whom.

	void OnCharacterPlayerEquip(AQPCharacterPlayer* character, AQPEquipment* equipment);
	void OnCharacterPlayerUnequip(AQPCharacterPlayer* character, AQPEquipment* equipment);
	void AddPersistentDependencyActor(AQPCharacterPlayer* character, IQPReplicationDependencyActorInterface* dependency);
	void OnCharacterPlayerFoliagePickupSpawned(AQPCharacterPlayer* character, AQPFoliagePickup* foliagePickup);
	void OnPlayerControllerPawnChanged(AQPPlayerController* controller, APawn* oldPawn, APawn* newPawn);
	void OnLocomotivePossessedBy(AQPLocomotive* locomotive, AController* controller);
	void OnLocomotiveUnPossessed(AQPLocomotive* locomotive, AController* controller);
	void OnTrainReplicationActorAdded(AQPTrainReplicationActor* replicationActor);
	void OnTrainReplicationActorRemoved(AQPTrainReplicationActor* replicationActor);

	/** The grid believes that it stays where it was. */
	void OnConveyorChainMoved(AQPConveyorChainActor* chain);

private:
	/** Whatever the table does not name gets a policy by its defaults. Returns all replicated classes. */
	TArray<UClass*> InitPoliciesByDefaults();
	void InitClassSettings(const TArray<UClass*>& replicatedClasses);
	UReplicationGraphNode_GridSpatialization2D* AddGrid();
	bool IsInOwnWorld(const AActor* actor) const { return actor && actor->GetWorld() == GetWorld(); }

	/** Buildings and whatever else stands or moves. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> mGridNode;
	/** Pawns. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_GridSpatialization2D> mPrioritizedGridNode;
	/** Pipelines. */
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
	/** Of equipment that stays with its player when it is put away. */
	TSet<UClass*> mPersistentDependencyClasses;

	float mGridCellSize = 50000.f;
	FVector2D mGridSpatialBias = FVector2D(-400000.0, -400000.0);
	float mNumFrequencyBuckets = 4.f;
};
