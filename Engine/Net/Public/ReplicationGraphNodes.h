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
	/** Returns false if the node does not have the actor. `bWarnIfNotFound` logs that. */
	virtual bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) { return false; }
	virtual void NotifyResetAllNetworkActors();
	/** Called before each net pass, if bRequiresPrepareForReplicationCall was set in the constructor. */
	virtual void PrepareForReplication() {}
	virtual void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params);
	/** Called when the client has left. */
	virtual void NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager);
	virtual void TearDown();
	virtual void LogNode(FOutputDevice& output, const FString& name) const;

	/** Creates a node that belongs to this one. Most calls are passed on to it. */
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

/** Offers all its actors to every connection in each pass. */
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

/** Offers a part of its actors in each pass, so that each actor has its turn every few passes. */
UCLASS()
class ENGINE_API UReplicationGraphNode_ActorListFrequencyBuckets : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	struct FSettings
	{
		int32 NumBuckets = 3;
	};
	/** Applies to all nodes that are created from now on. */
	static FSettings DefaultSettings;

	UReplicationGraphNode_ActorListFrequencyBuckets();
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	TArray<FActorRepListRefView> Buckets;
};

/** Offers all its actors, and sets how often each is sent: near actors often, those that are far away or behind the player less often. */
UCLASS()
class ENGINE_API UReplicationGraphNode_DynamicSpatialFrequency : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	/** Update rate of actors in a certain direction from the player. */
	struct FSpatializationZone
	{
		/** Dot product with the view direction from which the zone applies: 1 = straight ahead, -1 = behind. */
		float MinDotProduct;
		/** Distances between which the period grows from MinRepPeriod to MaxRepPeriod, as shares of the cull distance. */
		float MinDistPct;
		float MaxDistPct;
		/** Net passes from one update to the next, at MinDistPct and at MaxDistPct. */
		uint32 MinRepPeriod;
		uint32 MaxRepPeriod;
	};
	struct FSettings
	{
		/** Zones, sorted by MinDotProduct with the highest first, because the first one that fits is used. */
		TArray<FSpatializationZone> ZoneSettings;
	};
	static FSettings DefaultSettings;
	/** Settings of this node alone. Null = DefaultSettings. */
	const FSettings* Settings = nullptr;
	const FSettings& GetSettings() const { return Settings ? *Settings : DefaultSettings; }

	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	uint32 FindPeriod(const FNetViewer& viewer, const AActor& actor) const;
};

/** Passes its dormant actors to each connection that gathers from it. The connection then sends them little by little. */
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
	/** Number of actors, from the start of DormantActors, that were already passed to each connection. */
	TMap<UNetReplicationGraphConnection*, int32> NumTold;
};

/** Belongs to a single connection. Offers the player's controller and view target. Subclasses offer more. */
UCLASS()
class ENGINE_API UReplicationGraphNode_AlwaysRelevant_ForConnection : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;
};

/** A square of the world with the actors that can be seen from there. */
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
	/** True if all static actors, including dormant ones, stay in the cell's own list. Only then are the two functions below called. */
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

/**
 * Grid over the world. An actor is in every cell from which it can be seen, so that a connection only has to ask the cell of its player.
 */
UCLASS()
class ENGINE_API UReplicationGraphNode_GridSpatialization2D : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	UReplicationGraphNode_GridSpatialization2D();

	/** Adds an actor that never moves while it is registered. */
	void AddActor_Static(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Adds an actor that may move. Its cells are updated before each net pass. */
	void AddActor_Dynamic(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Adds an actor that is dynamic while awake, and static while dormant. */
	void AddActor_Dormancy(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveActor_Static(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dynamic(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dormancy(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	/**
	 * Actors of this class and its subclasses create no cells with negative indices. Beyond the corner of the grid, they belong to its
	 * outermost cells.
	 */
	void AddToClassRebuildDenyList(UClass* type) { ClassRebuildDenyList.Add(type); }

	void NotifyResetAllNetworkActors() override;
	void PrepareForReplication() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

	float CellSize = 10000.f;
	/** World position of the corner of cell (0, 0). */
	FVector2D SpatialBias = FVector2D::ZeroVector;
	/** Creates the cells, if the grid needs cells of a subclass. */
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
		/** True if the actor was dormant when it was put into its cells. Static actors are then in another list of the cell. */
		bool bIsDormant;
		/** True if the actor was added by AddActor_Dormancy. */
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
