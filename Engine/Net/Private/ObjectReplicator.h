#pragma once

// How the values of objects reach other machines. Channels and connections decide when, to whom and in which packet; everything
// about the values themselves is here.
//
// Server, in each net pass, for an actor and for each replicated object below it:
//
//	state->Compare();                                     // after PreReplication; once, however many connections there are
//	if (replicator.Write(update, connection, relation))   // one replicator for each connection that has the object
//	{
//		message << guid;                                    // the channel says whom the values belong to
//		update.AppendTo(message);
//	}
//	...
//	replicator.OnArrived(update.Id);                      // or OnLost, when the packet's fate is known
//
// Client, with the whole update of an actor and the objects below it at hand:
//
//	FReceivedUpdate update(map, connection);
//	update.Read(object, message);                         // for each: plain values are in place when all are read
//	update.ReadDeltas();
//	update.CallNotifies(actor);                           // then BeginPlay, then the removal of objects
//
// The updates of one object have to be read in the order in which they were written. Some may be missing, if OnLost is called for
// them. One that comes too late is thrown away unread and counts as lost.

#include "UObject/CoreNet.h"
#include "UObject/WeakObjectPtr.h"

class FReceivedUpdate;
class FRepLayout;
class UPackageMapClient;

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
 * Exists as long as a replicator needs it. Game thread, but for marks of changed members.
 */
class FReplicatedObject
{
public:
	/** The state of that object, made if there is none. */
	static TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe> Get(UObject* object);
	~FReplicatedObject();

	/** Null once it is gone. */
	UObject* GetObject() const { return Object.Get(); }
	/**
	 * Notes what changed since the last time: among members that were marked and those that need no marks, or among all.
	 * An object whose members all need marks costs one look when there are none.
	 */
	void Compare(bool all = false);
	/** A member was marked since the last comparison. */
	bool IsMarked() const;

private:
	friend class FObjectReplicator;
	explicit FReplicatedObject(UObject* object);

	FWeakObjectPtr Object;
	const FRepLayout& Layout;
};

/** What one object has to say to one connection. Used again and again, so that its memory is claimed once. */
class FObjectUpdate
{
public:
	explicit FObjectUpdate(UPackageMap* map) : Values(map), Deltas(map) {}

	/** Puts it behind what the message says about the object. */
	void AppendTo(FNetBitWriter& message);

	/** For OnArrived and OnLost. */
	uint32 Id = 0;
	/** Holds what a struct wrote that may write only once: the same bits have to be sent until they arrive. */
	bool bMustArrive = false;

private:
	friend class FObjectReplicator;
	FNetBitWriter Values;
	FNetBitWriter Deltas;
};

/** What one connection has of one object. Small, since there are as many as objects times connections. */
class FObjectReplicator
{
public:
	explicit FObjectReplicator(TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe> object);
	~FObjectReplicator();

	/**
	 * Writes what the connection lacks. False if there is nothing: then nothing was written.
	 * The first call writes the first state, which has to arrive: it holds values that are sent only once.
	 */
	bool Write(FObjectUpdate& update, UNetConnection* connection, ENetRelation relation);
	void OnArrived(uint32 updateId);
	/** What it held goes again with the next update, with the values of that time. */
	void OnLost(uint32 updateId);
	/** Everything written has arrived, so the object may fall asleep. */
	bool IsSettled() const;

private:
	TSharedRef<FReplicatedObject, ESPMode::NotThreadSafe> Object;
};

/** Puts the update of an actor and of the objects below it into place on a client, step by step for all of them. */
class FReceivedUpdate
{
public:
	FReceivedUpdate(UPackageMapClient& map, UNetConnection* connection);
	~FReceivedUpdate();

	/**
	 * Reads the plain values of one object and sets its other data aside. A null object is skipped.
	 * The message has to outlive this. False, and the message in error, if it makes no sense: then the connection has to end.
	 */
	bool Read(UObject* object, FNetBitReader& message);
	/** Structs and arrays that read themselves, with their callbacks. False as above. */
	bool ReadDeltas();
	/** For all values that differ from what was there before: those of the actor come last. */
	void CallNotifies(const UObject* actor);
};
