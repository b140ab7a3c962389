#pragma once

#include "Delegates/DelegateHandle.h"
#include "Engine/EngineBaseTypes.h"
#include "NetLine.h"

class AActor;
class UFunction;
class ULevel;
struct FEncryptionKeyResponse;

/** Client side of the connection to the server. Joins the game, and creates, updates and removes the actors that the server replicates. */
class FServerLine final : public FNetLine
{
public:
	FServerLine(UNetConnection& connection, const FNetAddress& address, const FHandshake::FCookie& cookie);
	~FServerLine() override;

	/** Sends the first messages to the server in the URL. `key` is the result of the key agreement, empty if the server does not encrypt. */
	void Greet(const FURL& url, TConstArrayView<uint8> key);
	/** Returns true if the game has to provide its own encryption key. Later calls return false. The caller has to pass the key to OnKey. */
	bool TakeQuestionForKey() { return Exchange(bIsAskedForKey, false); }
	void OnKey(const FEncryptionKeyResponse& response);
	/** Map that the client has to load. Empty until the server has accepted the client. */
	const FString& GetMapName() const { return MapName; }
	/** Tells the server that the map is loaded. The server then starts to send actors. */
	void Join();
	/** Returns true if the server changed the map, so that the client has to connect again. */
	bool ShallComeAgain() const { return bShallComeAgain; }
	/** Called when the server reports that it does not know this connection. */
	void OnForgotten();
	void SendCall(UObject* target, UFunction* function, void* parameters);
	/** Refuses endless names. They are never freed, and copied blueprints contain some of them, so they could also fill the disk. */
	bool MayBringName(FStringView name) override { return name.Len() <= 4096; }

private:
	bool Handle(ENetMessage kind, FNetBitReader& in) override;
	void OnClosed(int32 result, const FString& text) override;
	void OnLost(const FNetReceipt& receipt) override {}

	/** Sends the player's id and the options of the URL. */
	void Login();
	void SendLevelShown(const ULevel* level, bool isShown);

	bool ReadActor(FNetBitReader& in);
	AActor* MakeActor(FNetBitReader& in, FNetworkGUID guid);
	bool MakeParts(FNetBitReader& in, FNetworkGUID actor, TArray<UObject*>& outMade, TArray<FNetworkGUID>& outGone);
	void RemovePart(FNetworkGUID part);
	bool ReadActorGone(FNetBitReader& in);
	bool ReadPlacedActorDestroyed(FNetBitReader& in);
	FNetGUIDCache& GetCache() const { return Map.GetCache(); }
	/** Returns the object with this GUID if the server may change it, otherwise null. */
	UObject* FindInGame(FNetworkGUID guid) const;

	FURL ServerURL;
	TArray<uint8> AgreedKey;
	bool bIsAskedForKey = false;
	bool bShallComeAgain = false;
	FString MapName;
	/** For each actor, the GUIDs of the subobjects that this client has created. */
	TMap<FNetworkGUID, TArray<FNetworkGUID>> Parts;
	FDelegateHandle LevelAddedHandle;
	FDelegateHandle LevelRemovedHandle;
};
