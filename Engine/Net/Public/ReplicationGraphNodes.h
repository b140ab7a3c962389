#pragma once

// The parts of a replication graph: each keeps actors, and offers them to connections.

#include "Math/IntPoint.h"
#include "Math/Vector2D.h"
#include "ReplicationGraphTypes.h"
#include "UObject/ObjectGlobals.h"
#include "ReplicationGraphNodes.generated.h"

class UReplicationGraph;

/** Keeps actors and offers them. Lies in its graph. */
UCLASS(Abstract, Transient, Within = ReplicationGraph)
class ENGINE_API UReplicationGraphNode : public UObject
{
	GENERATED_BODY()

public:
	virtual void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) {}
	/** False if the node does not have it, which is logged if asked for. */
	virtual bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) { return false; }
	virtual void NotifyResetAllNetworkActors();
	/** Called before each net pass, if bRequiresPrepareForReplicationCall was set in the constructor. */
	virtual void PrepareForReplication() {}
	virtual void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params);
	/** The client has left. */
	virtual void NotifyConnectionRemoved(UNetReplicationGraphConnection& connectionManager);
	virtual void TearDown();
	virtual void LogNode(FOutputDevice& output, const FString& name) const;

	/** Belongs to this one, which passes most calls on to it. */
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

/** Offers all its actors to everybody, each time. */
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

/** Offers a part of its actors in each pass, so that each has its turn every few passes. */
UCLASS()
class ENGINE_API UReplicationGraphNode_ActorListFrequencyBuckets : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	struct FSettings
	{
		int32 NumBuckets = 3;
	};
	/** For all nodes that are made from now on. */
	static FSettings DefaultSettings;

	UReplicationGraphNode_ActorListFrequencyBuckets();
	void NotifyAddNetworkActor(const FNewReplicatedActorInfo& actorInfo) override;
	bool NotifyRemoveNetworkActor(const FNewReplicatedActorInfo& actorInfo, bool bWarnIfNotFound = true) override;
	void NotifyResetAllNetworkActors() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	TArray<FActorRepListRefView> Buckets;
};

/** Has near actors sent often, far ones and those behind the player's back less often. */
UCLASS()
class ENGINE_API UReplicationGraphNode_DynamicSpatialFrequency : public UReplicationGraphNode_ActorList
{
	GENERATED_BODY()

public:
	/** Where an actor stands: ahead as far as this or more (-1 behind, 1 straight ahead), and how often it is sent there. */
	struct FSpatializationZone
	{
		float MinDotProduct;
		/** Shares of the cull distance. */
		float MinDistPct;
		float MaxDistPct;
		/** Passes from one time to the next at these distances. */
		uint32 MinRepPeriod;
		uint32 MaxRepPeriod;
	};
	struct FSettings
	{
		/** The first one that fits counts: highest dot product first. */
		TArray<FSpatializationZone> ZoneSettings;
	};
	static FSettings DefaultSettings;
	/** Settings of this node alone; null = those of all. */
	const FSettings* Settings = nullptr;
	const FSettings& GetSettings() const { return Settings ? *Settings : DefaultSettings; }

	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

private:
	uint32 FindPeriod(const FNetViewer& viewer, const AActor& actor) const;
};

/** Hands its sleeping actors over to each connection that it is asked for, which sends them by and by. */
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
	/** How many of them a connection was told of, from the first on. */
	TMap<UNetReplicationGraphConnection*, int32> NumTold;
};

/** Made for one connection: offers what its player looks from. Subclasses add to the list. */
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

	/** Which square it is: its corner lies at so many cell sizes from the grid's. */
	FVector2D CellCoordinates = FVector2D::ZeroVector;
	/** All static actors, sleeping ones too, stay in the cell's own list, and the two calls below tell of them. */
	bool bKeepAllStaticActors = false;
	/** For moving actors; made on first use unless somebody sets it. */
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
 * A grid over the world. An actor stands in every cell from which it could be seen, so that a connection only asks the one in which its
 * player is.
 */
UCLASS()
class ENGINE_API UReplicationGraphNode_GridSpatialization2D : public UReplicationGraphNode
{
	GENERATED_BODY()

public:
	UReplicationGraphNode_GridSpatialization2D();

	/** Never move while they are there. */
	void AddActor_Static(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Found anew before each net pass. */
	void AddActor_Dynamic(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	/** Dynamic while awake, static while asleep. */
	void AddActor_Dormancy(const FNewReplicatedActorInfo& actorInfo, FGlobalActorReplicationInfo& globalInfo);
	void RemoveActor_Static(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dynamic(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	void RemoveActor_Dormancy(const FNewReplicatedActorInfo& actorInfo) { Remove(actorInfo); }
	/** Actors of that class and below never make cells beyond the grid's corner: there they count to the outermost. */
	void AddToClassRebuildDenyList(UClass* type) { ClassRebuildDenyList.Add(type); }

	void NotifyResetAllNetworkActors() override;
	void PrepareForReplication() override;
	void GatherActorListsForConnection(const FConnectionGatherActorListParameters& params) override;

	float CellSize = 10000.f;
	/** The corner of cell 0, 0. */
	FVector2D SpatialBias = FVector2D::ZeroVector;
	/** Makes the cells, in place of plain ones. */
	TFunction<UReplicationGraphNode_GridCell*(UReplicationGraphNode_GridSpatialization2D* parent)> CreateCellNodeOverride;

private:
	/** From the first cell to the last, both included. */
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
		/** Which list of its cells a static actor is in. */
		bool bIsDormant;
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
	/** Also among the child nodes, which keeps them. */
	TMap<FIntPoint, UReplicationGraphNode_GridCell*> Cells;
	TMap<FActorRepListType, FPlaced> PlacedActors;
	TArray<FActorRepListType> DynamicActors;
};
