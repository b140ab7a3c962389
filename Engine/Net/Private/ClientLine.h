#pragma once

#include "Engine/NetConnection.h"
#include "NetLine.h"
#include "ServedActor.h"
#include "UObject/WeakObjectPtrTemplates.h"

class APlayerController;

/** The server's end of the line to one client: lets the player in, and tells the client what the net server decides. */
class FClientLine final : public FNetLine
{
public:
	FClientLine(UNetConnection& connection, FNetServer& server, const FNetAddress& address, uint32 session, int32 slot);

	/** The client's place in lists that exist once for each client. */
	const int32 Slot;
	/** The map is there on the other side, and the player in the game. */
	bool IsPlaying() const { return State == EState::Playing && !Connection.IsClosed(); }
	APlayerController* GetController() const;

	/** A call, behind everything said before. Waits for the net pass, which first sends objects that the client does not have yet. */
	void SendCall(UObject* target, UFunction* function, void* parameters);
	/** The client loses the actor, behind everything said before. */
	void SendActorGone(FServedActor& actor, EActorGone reason);
	/** Once in each net pass, before the actors. */
	void SendWaiting();
	/** What the client does not have yet of an actor. Opens it if it is new. */
	void SendActor(FServedActor& actor);
	/** Whether calls on the object can reach the client. */
	bool Knows(UObject* object) const;

	/** Actors that sleep, of which the client has not heard: those near it are sent by and by. */
	TArray<TWeakObjectPtr<AActor>> Sleepers;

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
	enum class EState : uint8
	{
		Greeting,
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
	void Join();

	void WriteNewActor(const AActor& actor);
	/** Which objects come and go below the actor. */
	void WriteChangedParts(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	void WriteValues(const FServedActor& actor, FSentActor& sent, ENetRelation relation);
	FSentActor* FindSent(FNetworkGUID actor) const;
	FSentActor::FPart* FindPart(const FNetReceipt& receipt) const;

	FNetServer& Server;
	EState State = EState::Greeting;
	TArray<FWaiting> Waiting;

	// Used again for each update.

	FNetBitWriter Message;
	FObjectUpdate Update;
	TArray<FNetReceipt> Receipts;
	bool bMustArrive = false;
	uint32 LastStay = 0;
};
