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

/** The server's end of the line to one client: lets the player in, and tells the client what the net server decides. */
class FClientLine final : public FNetLine
{
public:
	FClientLine(UNetConnection& connection, FNetServer& server, const FNetAddress& address, const FHandshake::FCookie& cookie);

	/** The client's place in lists that exist once for each client. None before it is let in. */
	int32 Slot = INDEX_NONE;
	bool IsStranger() const override { return State < EState::Approving; }
	bool MayBringName(FStringView name) override;
	/** Once a frame. Whether the client only keeps a place: while it loads the map it is silent, and then it joins. */
	bool IsIdling(float deltaSeconds);
	bool HasJoined() const { return State == EState::Playing; }
	/** For what the player's calls make the game write. */
	FLogBudget& GetCallLog() { return CallLog; }
	/** The map is there on the other side, and the player in the game. */
	bool IsPlaying() const { return State == EState::Playing && !Connection.IsClosed(); }
	APlayerController* GetController() const;
	/** Says in the log who leaves, or does not get in, and why. */
	void TellEnd(int32 result, const FString& reason) const;

	/** A call, behind everything said before. Waits for the net pass, which first sends objects that the client does not have yet. */
	void SendCall(UObject* target, UFunction* function, void* parameters);
	/** The client loses the actor, behind everything said before. False if it does not have it. */
	bool SendActorGone(FServedActor& actor, EActorGone reason);
	void SendDestroyed(const FDestroyedActor& actor);
	/** Once in each net pass, before the actors. */
	void SendWaiting() override;
	/** What the client does not have yet of an actor. Opens it if it is new. Answers how many bytes that took. */
	int64 SendActor(FServedActor& actor, bool isLast = false);
	/** Whether calls on the object can reach the client. */
	bool Knows(UObject* object) const;
	/** Null if the client does not have the actor. */
	FSentActor* FindSent(const FServedActor& actor) const
	{
		return actor.Clients.IsValidIndex(Slot) ? actor.Clients[Slot].Sent.Get() : nullptr;
	}
	/** Whether the client shows a level of that package; everybody has the persistent one, which has no name here. */
	bool HasLevel(FName level) const { return level.IsNone() || Levels.Contains(level); }

	/** Sent by and by as the player comes near. */
	FSleepingActors Sleepers;
	bool bHasMetSleepers = false;
	/** Actors of the map that the client may still have. */
	TArray<TSharedRef<const FDestroyedActor>> Destroyed;

	/** With a graph: the actors that the client has and that do not sleep there. */
	TArray<FServedActor*> Awake;
	void SetAwake(FServedActor& actor, bool isAwake);
	/** Some lists are so long that only a part of them was offered in this pass. */
	bool bTakesTurns = false;
	/** Which part comes next, for how many of them there is some haste, and where the player was when that began. */
	int32 NextTurn = 0;
	int32 NumHastyTurns = 0;
	FVector OfferedFrom = FVector::ZeroVector;
	/** Actors that went to the client for the first time in this pass. */
	int32 NumNewSent = 0;
	/** Where the server is in going through Awake. */
	int32 NextToLetGo = 0;
	/** After the client has left: FNetServer::Forget. */
	int32 NumForgotten = 0;
	/** Null without a graph. */
	UNetReplicationGraphConnection* GraphConnection = nullptr;

	// For the net pass.

	/** Where the player looks from. */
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
	/** The player's name and address, in a form that no name can make look like something else. */
	FString Describe() const;

	enum class EState : uint8
	{
		Greeting,
		/** The game looks for the key. */
		Encrypting,
		Identifying,
		/** The game decides whether it lets the player in. */
		Approving,
		Loading,
		Playing
	};
	/** Said since the last net pass. */
	struct FWaiting
	{
		FNetBitWriter Message;
		/** Of a call. */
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
	/** Which objects come and go below the actor. */
	void WriteChangedParts(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	void WriteValues(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	FSentActor::FPart* FindPart(const FNetReceipt& receipt) const;

	FNetServer& Server;
	FLogBudget CallLog;
	EState State = EState::Greeting;
	int32 NumNamesBrought = 0;
	/** How long it was heard although it should load the map. */
	float TalkedSeconds = 0.f;
	TArray<FWaiting> Waiting;
	TSet<FName> Levels;

	// Used again for each update.

	FNetBitWriter Message;
	FObjectUpdate Update;
	TArray<FNetReceipt> Receipts;
	/** Some actors have thousands of parts, like the one with all circuits. */
	TSet<FNetworkGUID> PartGuids;
	bool bMustArrive = false;
	uint32 LastStay = 0;
};
