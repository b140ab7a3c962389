#pragma once

#include "Delegates/DelegateHandle.h"
#include "Engine/EngineBaseTypes.h"
#include "NetLine.h"

class AActor;
class UFunction;
class ULevel;
struct FEncryptionKeyResponse;

/** A client's end of the line to its server: joins the game, and keeps the copies that the server sends. */
class FServerLine final : public FNetLine
{
public:
	FServerLine(UNetConnection& connection, const FNetAddress& address, const FHandshake::FCookie& cookie);
	~FServerLine() override;

	/** The first word to the server that the URL names. */
	void Greet(const FURL& url);
	/** The server has the key of the URL's token, and waits for this side to find it too. */
	bool TakeQuestionForKey() { return Exchange(bIsAskedForKey, false); }
	void OnKey(const FEncryptionKeyResponse& response);
	/** Set once the server has let the client in. */
	const FString& GetMapName() const { return MapName; }
	/** The map is there: from here on the server sends its actors. */
	void Join();
	/** The server goes on to another map, and has not let the client in before. */
	bool ShallComeAgain() const { return bShallComeAgain; }
	/** The server has never heard of this line, or no longer knows it. */
	void OnForgotten();
	void SendCall(UObject* target, UFunction* function, void* parameters);

private:
	bool Handle(ENetMessage kind, FNetBitReader& in) override;
	void OnClosed(int32 result, const FString& text) override;
	void OnLost(const FNetReceipt& receipt) override {}

	/** Who comes, and what is wanted. */
	void Login();
	void SendLevelShown(const ULevel* level, bool isShown);

	bool ReadActor(FNetBitReader& in);
	AActor* MakeActor(FNetBitReader& in, FNetworkGUID guid);
	bool MakeParts(FNetBitReader& in, FNetworkGUID actor, TArray<UObject*>& outMade, TArray<FNetworkGUID>& outGone);
	void RemovePart(FNetworkGUID part);
	bool ReadActorGone(FNetBitReader& in);
	bool ReadPlacedActorDestroyed(FNetBitReader& in);
	FNetGUIDCache& GetCache() const { return Map.GetCache(); }

	FURL ServerURL;
	bool bIsAskedForKey = false;
	bool bShallComeAgain = false;
	FString MapName;
	/** The objects that were made below each actor. */
	TMap<FNetworkGUID, TArray<FNetworkGUID>> Parts;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
