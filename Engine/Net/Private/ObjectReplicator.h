#pragma once

// Replication of the values of objects. Connections decide when, to whom and in which message values are sent. Everything about the
// values themselves is here.
//
// Server, in each net pass, for an actor and for each of its replicated subobjects:
//
//	state->Compare();                                     // from FReplicatedObject::Get; once for all connections, after PreReplication
//	if (replicator.Write(update, connection, relation))   // one replicator for each connection that has the object
//	{
//		message << guid;                                  // the object to which the values belong
//		update.AppendTo(message);
//	}
//	...
//	map->WriteNames(names);                               // see PackageMapClient.h: to be read before the message
//	...
//	replicator.OnArrived(update.Id);                      // or OnLost, once the message is known to be lost
//
// Client, with the whole update of an actor and its subobjects:
//
//	cache.Register(guid, object);                         // for each object that was created for the update
//	FReceivedUpdate received(map, connection);
//	received.Read(object, message);                       // for each object; then all plain values are set
//	received.ReadDeltas();
//	received.CallNotifies(actor);                         // followed by BeginPlay, then by the removal of objects
//	cache.HealReferences();                               // other objects may refer to the new ones
//
// The updates of one object have to be read in the order in which they were written. Some may be missing, if OnLost is called for
// them. An update that arrives too late is dropped unread and counts as lost.

#include "Templates/UniquePtr.h"
#include "UObject/CoreNet.h"
#include "UObject/WeakObjectPtr.h"

class FProperty;
class FReferenceCollector;
class FRepDefaults;
class FRepNotifies;
class FServedActor;
class UPackageMapClient;
struct FRepMember;

/** Relation of a connection to a replicated object. */
enum class ENetRelation : uint8
{
	None = 0,
	/** The connection's player owns the actor, directly or through other owners. */
	Owner = 1,
	/** The actor is a simulated proxy on the client. */
	Simulated = 2,
};
ENUM_CLASS_FLAGS(ENetRelation)

/**
 * Last known values of one object's replicated members, and when they changed. Shared by all connections. Default values take no memory.
 * Game thread only, but any thread may mark members as changed.
 */
class ENGINE_API FReplicatedObject : public TSharedFromThis<FReplicatedObject, ESPMode::NotThreadSafe>
{
public:
	using FRef = TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe>;

	/** Created on first use. */
	static FRef Get(UObject* object);
	~FReplicatedObject();
	FReplicatedObject(const FReplicatedObject&) = delete;
	FReplicatedObject& operator=(const FReplicatedObject&) = delete;

	/** Null once the object has been destroyed. */
	UObject* GetObject() const { return Object.Get(); }
	/**
	 * Stores all changed values. Returns false if there are none.
	 *
	 * @param all   Compares every member, even if it is not marked as changed.
	 * @param withoutMarks   Also compares members that are not push-based.
	 */
	bool Compare(bool all = false, bool withoutMarks = true);
	/**
	 * For tests: calls `report` for each member that has changed, but will not be compared because no code has marked it.
	 *
	 * @param isDormant   True if even members that are not push-based are only compared after a mark.
	 */
	void FindUnmarked(bool isDormant, TFunctionRef<void(const FProperty&)> report) const;
	/** Returns true if a member was marked since the last comparison. */
	bool IsMarked() const;
	/** Returns true if some members can change without being marked as changed. */
	bool NeedsLooking() const;
	/** Returns true if the garbage collector has to call AddReferencedObjects. */
	bool KeepsReferences() const { return bKeepsReferences; }
	/** Sets the actor that is reported when a member of this object is marked as changed. */
	void SetOwner(FServedActor* owner);
	void ResetOwner(const FServedActor* owner);
	/** Keeps objects in the stored values alive, because Compare reads them. */
	void AddReferencedObjects(FReferenceCollector& collector);

private:
	friend class FObjectReplicator;

	struct FMember
	{
		/** Value of LastChange when this member last changed. 0 while the member has its default value. */
		uint32 ChangedAt = 0;
		/** Offset of the member's last known value in Memory. 0 if this is the default value, which is not stored. */
		uint32 Place = 0;
	};

	explicit FReplicatedObject(UObject* object);
	FMember& GetMember(int32 index) const { return reinterpret_cast<FMember*>(Memory)[index]; }
	void CompareMember(uint16 index, const uint8* object, uint32 now);
	/** Adds a copy of the member's default value to Memory, and returns its address. */
	uint8* MakeOwn(int32 index, const FRepMember& member);
	/** Makes room for `size` bytes in Memory. Stored values may move to another address as raw bytes. */
	void Reserve(uint32 size);

	FWeakObjectPtr Object;
	const int32 Slot;
	uint32 LastChange = 0;
	const TSharedRef<const FRepDefaults> Defaults;
	/** Contains one FMember for each replicated member. The last known values follow, but only those that differ from the defaults. */
	uint8* Memory = nullptr;
	uint32 Size = 0;
	uint32 Capacity = 0;
	/** True if a member with a delta serializer is not push-based. Delta serializers are then called in each net pass. */
	bool bPollsDeltas;
	bool bKeepsReferences = false;
	/** Value of LastChange at the last change of each array element. Indexed by array, then by element. */
	TArray<TArray<uint32>> ArrayChanges;
};

/** Update of one object for one connection. The memory is used again for the next object. */
class ENGINE_API FObjectUpdate
{
public:
	explicit FObjectUpdate(UPackageMap* map) : Values(map), Deltas(map) {}

	/** Appends the update to a message that already contains the GUID of the object. */
	void AppendTo(FNetBitWriter& message);

	/** Identifies the update in OnArrived and OnLost. */
	uint32 Id = 0;
	/** True if the update is sent again, unchanged, until it arrives. */
	bool bMustArrive = false;

private:
	friend class FObjectReplicator;
	FNetBitWriter Values;
	FNetBitWriter Deltas;
};

/** Records which values of an object were sent to a connection, and which have arrived. Must stay small: one per object and connection. */
class ENGINE_API FObjectReplicator
{
public:
	explicit FObjectReplicator(const FReplicatedObject::FRef& object);
	~FObjectReplicator();
	FObjectReplicator(FObjectReplicator&&) = default;
	FObjectReplicator& operator=(FObjectReplicator&&) = default;

	/** Returns false if Write would have nothing to do. Very fast, because callers check many objects. */
	bool HasNews(ENetRelation relation) const
	{
		return Sent != Object->LastChange || relation != Relation || LastId == 0 || Object->bPollsDeltas || bAsksAgain;
	}
	/**
	 * Writes all values that the connection does not have yet. Returns false if there are none. The first call writes the whole object and
	 * sets `bMustArrive`, because some members are sent only once.
	 */
	bool Write(FObjectUpdate& update, UNetConnection* connection, ENetRelation relation);
	void OnArrived(uint32 updateId);
	/** Called when an update was lost. The next update contains the lost members again, with their current values. */
	void OnLost(uint32 updateId);
	/** Returns true if the client has received all changes that Compare has found. The object may then become dormant. */
	bool IsSettled() const { return Sent == Object->LastChange && !bAsksAgain && (!Transfers || Transfers->UnderWay.IsEmpty()); }

	UObject* GetObject() const { return Object->GetObject(); }

private:
	/** State of a delta serializer for this connection. */
	struct FDelta
	{
		TSharedPtr<INetDeltaBaseState> Latest;
		/** Last state that is known to have arrived. */
		TSharedPtr<INetDeltaBaseState> Arrived;
	};
	/** A sent update that is not confirmed yet. */
	struct FUnderWay
	{
		uint32 Id;
		/** Value of FObjectReplicator::Sent before this update. Restored if the update is lost. */
		uint32 Since;
		ENetRelation RelationBefore;
		bool bHasArrived = false;
		/**
		 * True if an earlier update was lost. DeltaStates is then ignored, because these states assume that the earlier update has arrived.
		 */
		bool bHasGap = false;
		TArray<TSharedPtr<INetDeltaBaseState>> DeltaStates;
	};
	struct FTransfers
	{
		TArray<FUnderWay> UnderWay;
		/** One entry for each member with a delta serializer, in the order of FRepLayout::Deltas. */
		TArray<FDelta> Deltas;
	};

	void WriteValues(FObjectUpdate& update, UObject* object, ENetRelation relation);
	void WriteDeltas(
		FObjectUpdate& update, UObject* object, UNetConnection* connection, ENetRelation relation, FUnderWay& written);
	/** Returns the sequence number up to which all changes have arrived. */
	uint32 GetArrived() const;
	/** Removes confirmed updates from the start of UnderWay, and stores their delta states in FDelta::Arrived. */
	void Settle();

	FReplicatedObject::FRef Object;
	/** Value of the object's LastChange at the last update. Only later changes still have to be sent. */
	uint32 Sent = 0;
	uint32 LastId = 0;
	ENetRelation Relation = ENetRelation::None;
	/** True if the delta serializers have to be called again in the next pass, for more data or after a loss. */
	bool bAsksAgain = false;
	/** Updates that are not confirmed yet, and the states of the delta serializers. Null if there is neither. */
	TUniquePtr<FTransfers> Transfers;
};

/**
 * Applies the update of an actor and its subobjects on a client. Call Read for all objects first, then ReadDeltas, then CallNotifies.
 * Otherwise, callbacks would see partly updated objects.
 */
class ENGINE_API FReceivedUpdate
{
public:
	FReceivedUpdate(UPackageMapClient& map, UNetConnection* connection);
	~FReceivedUpdate();

	/**
	 * Reads one object, except members with a delta serializer. The message has to exist until ReadDeltas. Ignores the data if `object` is
	 * null. Returns false if the data is invalid. The caller then has to end the connection.
	 */
	bool Read(UObject* object, FNetBitReader& message);
	/** Reads the members with a delta serializer, which Read has skipped. Returns false if the data is invalid. */
	bool ReadDeltas();
	/** Calls the notify functions of all changed members: first those of subobjects, then those of `actor` itself. */
	void CallNotifies(const UObject* actor);

private:
	struct FDeltas;

	bool ReadValues(UObject* object, FNetBitReader& in);
	bool ReadDeltas(UObject* object, FNetBitReader& in);

	UPackageMapClient& Map;
	UNetConnection* Connection;
	TArray<TUniquePtr<FDeltas>> Deltas;
	TUniquePtr<FRepNotifies> Notifies;
};
