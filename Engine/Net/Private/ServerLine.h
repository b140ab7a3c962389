#pragma once

#include "Engine/EngineBaseTypes.h"
#include "NetLine.h"

class AActor;
class FReceivedUpdate;
class UFunction;

/** A client's end of the line to its server: joins the game, and keeps the copies that the server sends. */
class FServerLine final : public FNetLine
{
public:
	FServerLine(UNetConnection& connection, const FNetAddress& address, uint32 session);

	/** The first word: who comes, and what is wanted. */
	void Greet(const FURL& url);
	/** Set once the server has let the client in. */
	const FString& GetMapName() const { return MapName; }
	/** The map is there: from here on the server sends its actors. */
	void Join();
	void SendCall(UObject* target, UFunction* function, void* parameters);

private:
	bool Handle(ENetMessage kind, FNetBitReader& in) override;
	void OnClosed(int32 result, const FString& text) override;
	void OnLost(const FNetReceipt& receipt) override {}

	bool ReadActor(FNetBitReader& in);
	AActor* MakeActor(FNetBitReader& in, FNetworkGUID guid);
	bool MakeParts(FNetBitReader& in, FNetworkGUID actor, TArray<UObject*>& outMade, TArray<FNetworkGUID>& outGone);
	void RemovePart(FNetworkGUID part);
	bool ReadActorGone(FNetBitReader& in);
	bool ReadPlacedActorDestroyed(FNetBitReader& in);
	FNetGUIDCache& GetCache() const { return Map.GetCache(); }

	FString MapName;
	/** The objects that were made below each actor. */
	TMap<FNetworkGUID, TArray<FNetworkGUID>> Parts;
};
