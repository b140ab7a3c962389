#pragma once

#include "Engine/NetConnection.h"
#include "Logging/LogBudget.h"
#include "NetLine.h"
#include "ServedActor.h"
#include "SleepingActors.h"
#include "UObject/WeakObjectPtrTemplates.h"

class APlayerController;
class UNetReplicationGraphConnection;
struct FDestroyedActor;
struct FEncryptionKeyResponse;

/** Server side of the connection to one client. Lets the player join, and sends the actors that FNetServer chooses. */
class FClientLine final : public FNetLine
{
public:
	FClientLine(UNetConnection& connection, FNetServer& server, const FNetAddress& address, const FHandshake::FCookie& cookie);

	/** Index of the client in lists such as FServedActor::Clients. INDEX_NONE until the client is accepted. */
	int32 Slot = INDEX_NONE;
	bool IsStranger() const override { return State < EState::Approving; }
	bool MayBringName(FStringView name) override;
	/** Returns true if the client should load the map but does not. Called once per frame. */
	bool IsIdling(float deltaSeconds);
	bool HasJoined() const { return State == EState::Playing; }
	/** Limit for the log lines that this player's remote calls can cause. */
	FLogBudget& GetCallLog() { return CallLog; }
	APlayerController* GetController() const;
	/** Logs that the player has left or was refused, and why. */
	void TellEnd(int32 result, const FString& reason) const;

	/** Queues a remote call for the next net pass. Objects that the call needs are sent first. */
	void SendCall(UObject* target, UFunction* function, void* parameters);
	/** Ends the replication of an actor to the client. Returns false if the client does not have the actor. */
	bool SendActorGone(FServedActor& actor, EActorGone reason);
	void SendDestroyed(const FDestroyedActor& actor);
	/** Sends the queued messages. Called in each net pass before actors are sent. */
	void SendWaiting() override;
	/**
	 * Sends the actor's changes, or the whole actor if it is new to the client. Returns the number of bytes.
	 * @param isLast   true for the final update, which is sent reliably
	 */
	int64 SendActor(FServedActor& actor, bool isLast = false);
	/** Returns true if the client has the object, so that remote calls on the object can be sent. */
	bool Knows(UObject* object) const;
	/** Returns null if the client does not have the actor. */
	FSentActor* FindSent(const FServedActor& actor) const
	{
		return actor.Clients.IsValidIndex(Slot) ? actor.Clients[Slot].Sent.Get() : nullptr;
	}
	/** Returns true if this level is visible on the client. NAME_None is the persistent level. */
	bool HasLevel(FName level) const { return level.IsNone() || Levels.Contains(level); }
	/** Notifies the server of all levels that the client has shown or hidden since the last net pass. */
	void UpdateLevels();

	/** Dormant actors that the client does not have yet. They are sent little by little as the player comes near. */
	FSleepingActors Sleepers;
	/** Map actors that were destroyed on the server, but that the client may still have. */
	TArray<TSharedRef<const FDestroyedActor>> Destroyed;

	/** Actors that the client has and that are not dormant on this client. */
	TArray<FServedActor*> Awake;
	void SetAwake(FServedActor& actor, bool isAwake);
	/** True if the current net pass checks only a part of the actors for this client. */
	bool bTakesTurns = false;
	/** The server checks long actor lists in parts, one per net pass. Index of the next part. */
	int32 NextTurn = 0;
	/** While this is above 0, each net pass checks several parts instead of one. */
	int32 NumHastyTurns = 0;
	/** Location of the player when NumHastyTurns was last set. */
	FVector OfferedFrom = FVector::ZeroVector;
	/** Number of actors that the current net pass has sent to the client for the first time. */
	int32 NumNewSent = 0;
	/** Index in Awake at which the next net pass continues to look for actors that this client no longer needs. */
	int32 NextToLetGo = 0;
	/** Number of actors from which FNetServer::Forget has already removed this client's data. */
	int32 NumForgotten = 0;
	/** Null until the server has accepted the client. */
	UNetReplicationGraphConnection* GraphConnection = nullptr;

	// State of the current net pass, which sends changed actors to the clients

	/** The player's controller. Null if the player has none. */
	AActor* Viewer = nullptr;
	AActor* ViewTarget = nullptr;
	FVector ViewLocation = FVector::ZeroVector;
	FVector ViewDirection = FVector::ForwardVector;
	struct FCandidate
	{
		float Priority;
		FServedActor* Actor;
	};
	TArray<FCandidate> Candidates;

private:
	/** Returns the player's name and address for the log. Replaces quotes, so that names cannot fake log text. */
	FString Describe() const;

	enum class EState : uint8
	{
		Greeting,
		/** Waiting for the game to find the encryption key. */
		Encrypting,
		Identifying,
		/** Waiting for the game to accept or refuse the player. */
		Approving,
		Loading,
		Playing
	};
	/** Message that is sent with the next network update. */
	struct FWaiting
	{
		FNetBitWriter Message;
		/** Object on which a remote call runs. Null if the message is not a remote call. */
		TWeakObjectPtr<UObject> Target;
		bool bWasKnown = true;
		bool bMayGetLost = false;
	};

	bool Handle(ENetMessage kind, FNetBitReader& in) override;
	void OnClosed(int32 result, const FString& text) override;
	void OnArrived(const FNetReceipt& receipt) override;
	void OnLost(const FNetReceipt& receipt) override;
	bool Greet(FNetBitReader& in);
	bool IsVersionRefused(const FString& version);
	void OnKey(const FEncryptionKeyResponse& response);
	bool Login(FNetBitReader& in);
	void OnApproved(const FString& error);
	void Join();
	bool ReadLevelShown(FNetBitReader& in);

	void WriteNewActor(const AActor& actor);
	/** Writes which subobjects the client has to create and to remove. */
	void WriteChangedParts(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	void WriteValues(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	FSentActor::FPart* FindPart(const FNetReceipt& receipt) const;

	FNetServer& Server;
	FLogBudget CallLog;
	EState State = EState::Greeting;
	int32 NumNamesBrought = 0;
	/** Seconds in which the client sent packets instead of loading the map. */
	float IdleSeconds = 0.f;
	TArray<FWaiting> Waiting;
	/** Streaming levels that are visible on the client. */
	TSet<FName> Levels;
	/** Levels that the client has hidden since the last net pass. */
	TSet<FName> HiddenLevels;
	/** Levels that the client has shown since the last net pass, after it may have hidden them. */
	TSet<FName> ShownLevels;

	// Buffers that are reused for each update

	FNetBitWriter Message;
	FObjectUpdate Update;
	TArray<FNetReceipt> Receipts;
	/** GUIDs of the actor's current subobjects. A set, because some actors have thousands of them. */
	TSet<FNetworkGUID> PartGuids;
	bool bMustArrive = false;
	uint32 LastStay = 0;
};
