#pragma once

// Nodes of a replication graph. Each node holds actors, and offers them to connections.

#include "Math/IntPoint.h"
#include "Math/Vector2D.h"
#include "ReplicationGraphTypes.h"
#include "UObject/ObjectGlobals.h"
#include "ReplicationGraphNodes.generated.h"

class UReplicationGraph;

/** Base of all nodes. The outer of a node is its graph. */
UCLASS(Abstract, Transient, Within = ReplicationGraph)
class ENGINE_API UReplicationGraphNode : public UObject
{
	GENERATED_BODY()

public:
	virtual void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) {}
	/** Returns false if the node does not contain the actor. With `bWarnIfNotFound`, a warning is logged in this case. */
	virtual bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) { return false; }
	virtual void NotifyResetAllNetworkActors();
	/** Called before each net pass, if bRequiresPrepareForReplicationCall was set in the constructor. */
	virtual void PrepareForReplication() {}
	virtual void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params);
	virtual void NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager);
	virtual void TearDown();
	virtual void LogNode(FOutputDevice& output, const FString& name) const;

	/** Creates a child node. GatherActorListsForConnection then gathers the actors of both nodes. */
	template <typename T>
	T* CreateChildNode()
	{
		T* const node = NewObject<T>(GetOuter());
		AllChildNodes.Add(node);
		return node;
	}
	UReplicationGraph* GetGraph() const;
	UWorld* GetWorld() const override;
	bool GetRequiresPrepareForReplication() const { return bRequiresPrepareForReplicationCall; }

protected:
	UPROPERTY()
	TArray<TObjectPtr<UReplicationGraphNode>> AllChildNodes;
	bool bRequiresPrepareForReplicationCall = false;
};

/** Offers all of its actors for replication to every client in each net pass. */
UCLASS()
class ENGINE_API UReplicationGraphNode_ActorList : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;
	void TearDown() override;
	void LogNode(FOutputDevice& output, const FString& name) const override;

protected:
	FActorRepListRefView ReplicationActorList;
};

/** Offers only a part of its actors for replication in each net pass. Each actor is offered every few passes. */
UCLASS()
class ENGINE_API UReplicationGraphNode_ActorListFrequencyBuckets : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	struct FSettings
	{
		int32 NumBuckets = 3;
	};
	/** Settings for new nodes. A change does not affect existing nodes. */
	static FSettings DefaultSettings;

	UReplicationGraphNode_ActorListFrequencyBuckets();
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	TArray<FActorRepListRefView> Buckets;
};

/** Offers all its actors for replication. Actors that are far away or behind the player are sent less often. */
UCLASS()
class ENGINE_API UReplicationGraphNode_DynamicSpatialFrequency : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	/** Update rate of the actors in one range of directions, seen from the player. */
	struct FSpatializationZone
	{
		/** Minimum dot product of the actor's direction and the view direction. 1 is straight ahead, -1 is behind. */
		float MinDotProduct;
		/** Distances between which the update period grows from MinRepPeriod to MaxRepPeriod. They are fractions of the cull distance. */
		float MinDistPct;
		float MaxDistPct;
		/** Number of net passes (runs of the replication) from one update to the next at MinDistPct. */
		uint32 MinRepPeriod;
		/** Number of net passes from one update to the next at MaxDistPct. */
		uint32 MaxRepPeriod;
	};
	struct FSettings
	{
		/** Zones, sorted by MinDotProduct with the highest first. The first zone that applies to an actor is used. */
		TArray<FSpatializationZone> ZoneSettings;
	};
	static FSettings DefaultSettings;
	/** Settings of this node. If null, DefaultSettings is used. */
	const FSettings* Settings = nullptr;
	const FSettings& GetSettings() const { return Settings ? *Settings : DefaultSettings; }

	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	uint32 FindPeriod(const FNetViewer& viewer, const AActor& actor) const;
};

/** Node for dormant actors. Offers each actor once to each connection, which sends them in small portions. */
UCLASS()
class ENGINE_API UReplicationGraphNode_DormancyNode : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	void AddDormantActor(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveDormantActor(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;
	void NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager) override;

private:
	FActorRepListRefView DormantActors;
	/** For each connection, the number of actors that were already offered. They are at the start of DormantActors. */
	TMap<UNetReplicationGraphConnection*, int32> NumTold;
};

/** Node for a single connection. Offers the player's controller and view target for replication. Subclasses add further actors. */
UCLASS()
class ENGINE_API UReplicationGraphNode_AlwaysRelevant_ForConnection : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;
};

/** A square of the world, with the actors that are relevant for players in this square. */
UCLASS()
class ENGINE_API UReplicationGraphNode_GridCell : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	void AddStaticActor(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveStaticActor(const FNewReplicatedActorInfo& actorInfo, bool wasDormant);
	void AddDynamicActor(const FNewReplicatedActorInfo& actorInfo);
	void RemoveDynamicActor(const FNewReplicatedActorInfo& actorInfo);
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

	UReplicationGraphNode* GetDynamicNode();
	UReplicationGraphNode_DormancyNode* GetDormancyNode();

	/** Index of the cell in the grid. May be negative. */
	FVector2D CellCoordinates = FVector2D::ZeroVector;
	/**
	 * True if the cell also lists dormant static actors. Only then are OnStaticActorPutIntoCell and OnStaticActorRemovedFromCell called.
	 */
	bool bKeepAllStaticActors = false;
	/** Node for moving actors. Created on first use unless it was set before. */
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode> DynamicNode;

protected:
	virtual void OnStaticActorPutIntoCell(const FNewReplicatedActorInfo& actorInfo) {}
	virtual void OnStaticActorRemovedFromCell(const FNewReplicatedActorInfo& actorInfo) {}

private:
	UPROPERTY()
	TObjectPtr<UReplicationGraphNode_DormancyNode> DormancyNode;
};

/** Grid over the world. Each actor is stored in all cells from which players can see it. */
UCLASS()
class ENGINE_API UReplicationGraphNode_GridSpatialization2D : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	UReplicationGraphNode_GridSpatialization2D();

	/** Adds an actor that does not move until it is removed from the grid. */
	void AddActor_Static(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Adds an actor that may move. Its cells are updated before each net pass. */
	void AddActor_Dynamic(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Adds an actor that can become dormant. Handled like a dynamic actor while awake, otherwise like a static one. */
	void AddActor_Dormancy(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveActor_Static(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dynamic(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dormancy(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	/** Prevents actors of this class from extending the grid to negative indices. They use index 0 instead. */
	void AddToClassRebuildDenyList(UClass* type) { ClassRebuildDenyList.Add(type); }

	void NotifyResetAllNetworkActors() override;
	void PrepareForReplication() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

	float CellSize = 10000.f;
	/** World position of the corner of cell (0, 0). */
	FVector2D SpatialBias = FVector2D::ZeroVector;
	/** Function that creates the cells. Only set if the grid needs cells of a subclass. */
	TFunction<UReplicationGraphNode_GridCell*(UReplicationGraphNode_GridSpatialization2D* parent)> CreateCellNodeOverride;

private:
	/** Range of cells, including First and Last. */
	struct FCells
	{
		FIntPoint First;
		FIntPoint Last;
		bool operator==(const FCells&) const = default;
	};
	struct FPlaced
	{
		FCells Cells;
		float CullDistance;
		bool bIsStatic;
		/** True if the actor was dormant when it was added. Cells store dormant and awake static actors in different lists. */
		bool bIsDormant;
		/** True if the actor was added by AddActor_Dormancy. It is handled like a static actor while it is dormant. */
		bool bSleepsInPlace;
	};

	void Add(
		const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo, bool isStatic, bool sleepsInPlace);
	void Remove(const FNewReplicatedActorInfo& actorInfo);
	void PutIntoCells(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo, FPlaced& placed);
	void TakeOutOfCells(const FNewReplicatedActorInfo& actorInfo, const FPlaced& placed);
	void OnDormancyChange(
		FActorRepListType actor, FGlobalActorReplicationInfo& globalInfo, ENetDormancy newDormancy, ENetDormancy oldDormancy);
	FCells FindCells(const AActor& actor, float cullDistance) const;
	FIntPoint FindCell(const FVector& location) const;
	UReplicationGraphNode_GridCell* GetCell(FIntPoint place);

	UPROPERTY()
	TSet<TObjectPtr<UClass>> ClassRebuildDenyList;
	/** The cells are also in AllChildNodes, which keeps them alive. */
	TMap<FIntPoint, UReplicationGraphNode_GridCell*> Cells;
	TMap<FActorRepListType, FPlaced> PlacedActors;
	TArray<FActorRepListType> DynamicActors;
};
