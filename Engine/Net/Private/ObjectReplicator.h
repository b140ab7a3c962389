#pragma once

// How the values of objects reach other machines. Channels and connections decide when, to whom and in which message; everything
// about the values themselves is here.
//
// Server, in each net pass, for an actor and for each replicated object below it:
//
//	state->Compare();                                     // from FReplicatedObject::Get; after PreReplication, once for all
//	if (replicator.Write(update, connection, relation))   // one replicator for each connection that has the object
//	{
//		message << guid;                                  // the channel says whom the values belong to
//		update.AppendTo(message);
//	}
//	...
//	map->WriteNames(names);                               // see PackageMapClient.h: to be read before the message
//	...
//	replicator.OnArrived(update.Id);                      // or OnLost, once the message's fate is known
//
// Client, with the whole update of an actor and the objects below it at hand:
//
//	cache.Register(guid, object);                         // for each object that was made for the update
//	FReceivedUpdate received(map, connection);
//	received.Read(object, message);                       // for each: plain values are in place when all are read
//	received.ReadDeltas();
//	received.CallNotifies(actor);                         // then BeginPlay, then the removal of objects
//	cache.HealReferences();                               // other objects may have waited for these
//
// The updates of one object have to be read in the order in which they were written. Some may be missing, if OnLost is called for
// them. One that comes too late is thrown away unread and counts as lost.

#include "Templates/UniquePtr.h"
#include "UObject/CoreNet.h"
#include "UObject/WeakObjectPtr.h"

class FReferenceCollector;
class FRepDefaults;
class FRepNotifies;
class FServedActor;
class UPackageMapClient;
struct FRepMember;

/** What a connection is to the object that it is served. */
enum class ENetRelation : uint8
{
	None = 0,
	/** At the end of the owner chain. */
	Owner = 1,
	/** Has the actor as a simulated proxy. */
	Simulated = 2,
};
ENUM_CLASS_FLAGS(ENetRelation)

/**
 * What the server remembers of one object for all connections: the replicated values as it last saw them, and when each changed.
 *
 * Lives as long as a replicator needs it. Values that are still those of the class take no memory. Game thread; marks of changed
 * members come from any.
 */
class ENGINE_API FReplicatedObject : public TSharedFromThis<FReplicatedObject, ESPMode::NotThreadSafe>
{
public:
	using FRef = TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe>;

	/** The one of that object, made if there is none. */
	static FRef Get(UObject* object);
	~FReplicatedObject();
	FReplicatedObject(const FReplicatedObject&) = delete;
	FReplicatedObject& operator=(const FReplicatedObject&) = delete;

	/** Null once it is gone. */
	UObject* GetObject() const { return Object.Get(); }
	/**
	 * Notes what changed since the last time: among members that were marked and those that need no marks, among the former alone, or among all. Where all
	 * members need marks and none was set, it costs one look. False if nothing did.
	 */
	bool Compare(bool all = false, bool withoutMarks = true);
	/** Whether a member was marked since the last comparison. */
	bool IsMarked() const;
	/** Some members change without marks. */
	bool NeedsLooking() const;
	/** Collections have to ask it for references. */
	bool KeepsReferences() const { return bKeepsReferences; }
	/** Who hears of marks: the net server finds those that have any. Only the last one given can take it back. */
	void SetOwner(FServedActor* owner);
	void ResetOwner(const FServedActor* owner);
	/** Keeps what known structs refer to: their own comparison may follow the pointers. */
	void AddReferencedObjects(FReferenceCollector& collector);

private:
	friend class FObjectReplicator;

	struct FMember
	{
		/** The comparison that found the last change; 0 for a value that every machine has from the start. */
		uint32 ChangedAt = 0;
		/** Where its known value lies in Memory; 0 while it is the class's. */
		uint32 Place = 0;
	};

	explicit FReplicatedObject(UObject* object);
	FMember& GetMember(int32 index) const { return reinterpret_cast<FMember*>(Memory)[index]; }
	void CompareMember(uint16 index, const uint8* object, uint32 now);
	/** The known value, ready to be changed. */
	uint8* MakeOwn(int32 index, const FRepMember& member);
	/** Room for so many bytes, kept as they are when the memory moves. */
	void Reserve(uint32 size);

	FWeakObjectPtr Object;
	const int32 Slot;
	uint32 LastChange = 0;
	const TSharedRef<const FRepDefaults> Defaults;
	/** One FMember for each number, then the known values that differ from the class's. */
	uint8* Memory = nullptr;
	uint32 Size = 0;
	uint32 Capacity = 0;
	/** Some member is asked for each connection in each pass whether it has something to say. */
	bool bPollsDeltas;
	bool bKeepsReferences = false;
	/** When the elements of arrays changed, as FMember::ChangedAt. */
	TArray<TArray<uint32>> ArrayChanges;
};

/** What one object has to say to one connection. Used again and again, so that its memory is claimed once. */
class ENGINE_API FObjectUpdate
{
public:
	explicit FObjectUpdate(UPackageMap* map) : Values(map), Deltas(map) {}

	/** Puts it behind what the message says about the object. */
	void AppendTo(FNetBitWriter& message);

	/** For OnArrived and OnLost. */
	uint32 Id = 0;
	/** Holds what is written only once: the same bits have to be sent until they arrive. */
	bool bMustArrive = false;

private:
	friend class FObjectReplicator;
	FNetBitWriter Values;
	FNetBitWriter Deltas;
};

/** What one connection has of one object. Small, since there are as many as objects times connections. */
class ENGINE_API FObjectReplicator
{
public:
	explicit FObjectReplicator(const FReplicatedObject::FRef& object);
	~FObjectReplicator();
	FObjectReplicator(FObjectReplicator&&) = default;
	FObjectReplicator& operator=(FObjectReplicator&&) = default;

	/** False if Write would have nothing to do. Costs next to nothing, for those who look at many. */
	bool HasNews(ENetRelation relation) const
	{
		return Sent != Object->LastChange || relation != Relation || LastId == 0 || Object->bPollsDeltas || bAsksAgain;
	}
	/**
	 * Writes what the connection lacks. False if there is nothing; then nothing was written.
	 * The first call writes the first state, even if that is empty. It has to arrive: it holds values that are sent only once.
	 */
	bool Write(FObjectUpdate& update, UNetConnection* connection, ENetRelation relation);
	void OnArrived(uint32 updateId);
	/** What it held goes again with the next update, with the values of that time. */
	void OnLost(uint32 updateId);
	/** Everything has arrived that the last comparison found, so the object may fall asleep. */
	bool IsSettled() const { return Sent == Object->LastChange && !bAsksAgain && (!Transfers || Transfers->UnderWay.IsEmpty()); }

	UObject* GetObject() const { return Object->GetObject(); }

private:
	/** The memory of a delta serialiser for this connection. */
	struct FDelta
	{
		TSharedPtr<INetDeltaBaseState> Latest;
		/** The last that is known to have arrived. */
		TSharedPtr<INetDeltaBaseState> Arrived;
	};
	/** An update whose fate is not known yet. */
	struct FUnderWay
	{
		uint32 Id;
		/** What the connection had before. */
		uint32 Since;
		ENetRelation RelationBefore;
		bool bHasArrived = false;
		/** An earlier one was lost, so that delta states do not tell what has arrived. */
		bool bHasGap = false;
		TArray<TSharedPtr<INetDeltaBaseState>> DeltaStates;
	};
	struct FTransfers
	{
		TArray<FUnderWay> UnderWay;
		/** By the order of FRepLayout::Deltas; empty without any. */
		TArray<FDelta> Deltas;
	};

	void WriteValues(FObjectUpdate& update, UObject* object, ENetRelation relation);
	void WriteDeltas(
		FObjectUpdate& update, UObject* object, UNetConnection* connection, ENetRelation relation, FUnderWay& written);
	/** Everything up to this change has arrived. */
	uint32 GetArrived() const;
	/** Closes the books on what has arrived. */
	void Settle();

	FReplicatedObject::FRef Object;
	/** The last change that was written, or does not concern this connection. */
	uint32 Sent = 0;
	uint32 LastId = 0;
	ENetRelation Relation = ENetRelation::None;
	/** Some delta has spoken or got lost: they are asked until they are silent. */
	bool bAsksAgain = false;
	/** Only while something is under way, or states have to be kept. */
	TUniquePtr<FTransfers> Transfers;
};

/** Puts the update of an actor and of the objects below it into place on a client, step by step for all of them. */
class ENGINE_API FReceivedUpdate
{
public:
	FReceivedUpdate(UPackageMapClient& map, UNetConnection* connection);
	~FReceivedUpdate();

	/**
	 * Reads the plain values of one object and sets its other data aside. Without an object, they are skipped.
	 * The memory of the message has to outlive this. False if it makes no sense, which is logged: then the connection has to end.
	 */
	bool Read(UObject* object, FNetBitReader& message);
	/** Structs and arrays that read themselves, with their callbacks. False as above. */
	bool ReadDeltas();
	/** For all values that differ from what was there before; those of the actor come last. */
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
