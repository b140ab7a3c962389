#pragma once

#include "Engine/Player.h"
#include "GameFramework/OnlineReplStructs.h"
#include "UObject/ObjectGlobals.h"
#include "NetConnection.generated.h"

class AActor;
class FNetLine;
class UNetDriver;
class UPackageMap;

/** Reason for which a connection ends. Callers can also use other numbers. */
namespace ENetCloseResult
{
	enum Type : int32
	{
		Success = 0,
		/** The game does not accept the player. */
		Refused = 1,
		/** Client and server have different versions. The name of the value tells which of the two has the older version. */
		OutdatedClient = 2,
		OutdatedServer = 3,
		/** The server changes the map. Clients that were still joining have to connect again. */
		Travels = 4,
		Kicked = 14,
		/** The other side has sent something invalid. */
		Unreadable = 44
	};
}

/** Connection between a server and a client. On the server, it also represents the remote player. */
UCLASS(Config = Engine, Transient, Within = NetDriver)
class ENGINE_API UNetConnection : public UPlayer
{
	GENERATED_BODY()

public:
	explicit UNetConnection(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UNetConnection() override;

	/** Sends the reason and ends the connection. The player's controller and pawn remain valid until the net driver removes them. */
	virtual void Close(int32 result = 0, const FString& text = FString());
	bool IsClosed() const { return bClosed; }
	/** Server: removes the player from the game immediately. Not needed after Close, because the net driver then removes the player. */
	void CleanUp();
	/** Number of seconds since the last packet from the other side. */
	double GetSilence() const;
	UNetDriver* GetDriver() const;
	AActor* GetViewTarget() const { return ViewTarget; }
	FString LowLevelGetRemoteAddress(bool appendPort = false) const;
	/** Returns true once the other side has sent an encrypted packet. From then on, only encrypted packets are accepted. */
	bool IsEncrypted() const;
	/** Sends the remote calls that a test has held back (see NetInterference.h). */
	void ReleaseCalls();
	int64 GetBytesSent() const;
	int64 GetCallsSent() const;
	/** Returns true if both objects are sides of the same connection, with server and client in one process. */
	bool IsOtherEndOf(const UNetConnection& other) const;

	/** The player's controller. Null until the player has joined. */
	UPROPERTY()
	TObjectPtr<AActor> OwningActor;
	UPROPERTY()
	TObjectPtr<AActor> ViewTarget;
	UPROPERTY()
	TObjectPtr<UPackageMap> PackageMap;
	/** Time that a packet needs from one side to the other, in seconds. */
	float AvgLag = 0.f;
	/** Options with which the client has logged in. */
	FString RequestURL;
	FUniqueNetIdRepl PlayerId;

	/** Implementation of the connection, used by the net driver. */
	FNetLine& GetLine() const { return *Line; }

private:
	friend class UNetDriver;

	TUniquePtr<FNetLine> Line;
	bool bClosed = false;
};
