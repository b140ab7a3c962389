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
 * Last known values of one object's replicated members, and when each of them changed. The server keeps them for all connections together.
 *
 * Exists as long as a replicator needs it. Values that equal the defaults take no memory. Game thread only, but any thread may mark members
 * as changed.
 */
class ENGINE_API FReplicatedObject : public TSharedFromThis<FReplicatedObject, ESPMode::NotThreadSafe>
{
public:
	using FRef = TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe>;

	/** Returns the FReplicatedObject of an object, created on first use. */
	static FRef Get(UObject* object);
	~FReplicatedObject();
	FReplicatedObject(const FReplicatedObject&) = delete;
	FReplicatedObject& operator=(const FReplicatedObject&) = delete;

	/** Null once the object has been destroyed. */
	UObject* GetObject() const { return Object.Get(); }
	/**
	 * Compares members with their last known values, and stores what has changed. Returns false if nothing has. Members that are not
	 * push-based are compared unless `withoutMarks` is false; push-based ones only if they were marked. `all` compares every member.
	 */
	bool Compare(bool all = false, bool withoutMarks = true);
	/** Returns true if a member was marked since the last comparison. */
	bool IsMarked() const;
	/** Returns true if some members can change without a mark. */
	bool NeedsLooking() const;
	/** Returns true if the garbage collector has to call AddReferencedObjects. */
	bool KeepsReferences() const { return bKeepsReferences; }
	/**
	 * Sets the actor that is reported when a member is marked (FPushMarks::ForEachNews). ResetOwner does nothing if another owner was set
	 * meanwhile.
	 */
	void SetOwner(FServedActor* owner);
	void ResetOwner(const FServedActor* owner);
	/** Reports objects that the last known structs refer to. These must stay alive, because comparing such a struct may access them. */
	void AddReferencedObjects(FReferenceCollector& collector);

private:
	friend class FObjectReplicator;

	struct FMember
	{
		/** Number of the comparison that found the last change. 0 while the value is the default, with which server and clients start. */
		uint32 ChangedAt = 0;
		/** Offset of the last known value in Memory. 0 while that value is the default. */
		uint32 Place = 0;
	};

	explicit FReplicatedObject(UObject* object);
	FMember& GetMember(int32 index) const { return reinterpret_cast<FMember*>(Memory)[index]; }
	void CompareMember(uint16 index, const uint8* object, uint32 now);
	/** Gives a member memory for a last known value that differs from the default. Returns the address. */
	uint8* MakeOwn(int32 index, const FRepMember& member);
	/** Makes room for `size` bytes. When the memory moves, the values are copied as plain bytes. */
	void Reserve(uint32 size);

	FWeakObjectPtr Object;
	const int32 Slot;
	uint32 LastChange = 0;
	const TSharedRef<const FRepDefaults> Defaults;
	/** One FMember for each member, then the last known values that differ from the defaults. */
	uint8* Memory = nullptr;
	uint32 Size = 0;
	uint32 Capacity = 0;
	/** True if some member has a delta serializer that has to be called in each pass, for each connection. */
	bool bPollsDeltas;
	bool bKeepsReferences = false;
	/** When each element of an array changed, numbered like FMember::ChangedAt. One entry for each replicated array. */
	TArray<TArray<uint32>> ArrayChanges;
};

/** Update of one object for one connection. Reused for many objects, so that memory is allocated only once. */
class ENGINE_API FObjectUpdate
{
public:
	explicit FObjectUpdate(UPackageMap* map) : Values(map), Deltas(map) {}

	/** Appends the update to a message that already names the object. */
	void AppendTo(FNetBitWriter& message);

	/** Identifies the update in OnArrived and OnLost. */
	uint32 Id = 0;
	/** True if the update contains something that can be written only once. The same bits have to be sent until they arrive. */
	bool bMustArrive = false;

private:
	friend class FObjectReplicator;
	FNetBitWriter Values;
	FNetBitWriter Deltas;
};

/**
 * Records which values of one object were sent to one connection and have arrived. Small, because each connection has one for each object.
 */
class ENGINE_API FObjectReplicator
{
public:
	explicit FObjectReplicator(const FReplicatedObject::FRef& object);
	~FObjectReplicator();
	FObjectReplicator(FObjectReplicator&&) = default;
	FObjectReplicator& operator=(FObjectReplicator&&) = default;

	/** Returns false if Write would have nothing to do. Very cheap, for callers that check many objects. */
	bool HasNews(ENetRelation relation) const
	{
		return Sent != Object->LastChange || relation != Relation || LastId == 0 || Object->bPollsDeltas || bAsksAgain;
	}
	/**
	 * Writes all values that the connection does not have yet. Returns false if there are none.
	 * The first call writes the first state, even if that is empty. This update has to arrive, because it contains values that are sent
	 * only once.
	 */
	bool Write(FObjectUpdate& update, UNetConnection* connection, ENetRelation relation);
	void OnArrived(uint32 updateId);
	/** Called when an update was lost. The next update contains its members again, with their current values. */
	void OnLost(uint32 updateId);
	/** Returns true if everything that the last comparison found has arrived, so that the object may become dormant. */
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
		/** Last change that the connection had before this update. */
		uint32 Since;
		ENetRelation RelationBefore;
		bool bHasArrived = false;
		/** True if an earlier update was lost. DeltaStates then does not tell what has arrived. */
		bool bHasGap = false;
		TArray<TSharedPtr<INetDeltaBaseState>> DeltaStates;
	};
	struct FTransfers
	{
		TArray<FUnderWay> UnderWay;
		/** In the order of FRepLayout::Deltas. Empty if the class has no such members. */
		TArray<FDelta> Deltas;
	};

	void WriteValues(FObjectUpdate& update, UObject* object, ENetRelation relation);
	void WriteDeltas(
		FObjectUpdate& update, UObject* object, UNetConnection* connection, ENetRelation relation, FUnderWay& written);
	/** Returns the number of the last change up to which all changes have arrived. */
	uint32 GetArrived() const;
	/** Removes confirmed updates from the start of the list, and keeps their delta states. */
	void Settle();

	FReplicatedObject::FRef Object;
	/** Last change that was written, or that does not concern this connection. */
	uint32 Sent = 0;
	uint32 LastId = 0;
	ENetRelation Relation = ENetRelation::None;
	/**
	 * True if a delta serializer has written something, or such an update was lost. The serializers are then asked again until they have
	 * nothing to write.
	 */
	bool bAsksAgain = false;
	/** Exists only while updates are on the way, or while delta states have to be kept. */
	TUniquePtr<FTransfers> Transfers;
};

/** Applies the update of an actor and its subobjects on a client. Each step is done for all objects before the next one begins. */
class ENGINE_API FReceivedUpdate
{
public:
	FReceivedUpdate(UPackageMapClient& map, UNetConnection* connection);
	~FReceivedUpdate();

	/**
	 * Reads the plain values of one object, and keeps its other data for ReadDeltas. Without an object, the data is skipped. The memory of
	 * the message has to outlive this FReceivedUpdate. Returns false if the data is invalid, which is logged. The caller then has to end
	 * the connection.
	 */
	bool Read(UObject* object, FNetBitReader& message);
	/** Reads members with their own delta serializer, which may run callbacks. Returns false if the data is invalid, like Read. */
	bool ReadDeltas();
	/** Runs the notifies of all members whose value has changed, those of `actor` last. */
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
