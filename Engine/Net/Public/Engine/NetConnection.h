#pragma once

#include "Engine/Player.h"
#include "GameFramework/OnlineReplStructs.h"
#include "UObject/ObjectGlobals.h"
#include "NetConnection.generated.h"

class AActor;
class FNetLine;
class UNetDriver;
class UPackageMap;

/** Reason for which a connection ends. Callers may use values of their own. */
namespace ENetCloseResult
{
	enum Type : int32
	{
		Success = 0,
		/** The game does not accept the player. */
		Refused = 1,
		/** Client and server have different versions. The side in the name has the older one. */
		OutdatedClient = 2,
		OutdatedServer = 3,
		/** The server changes the map. Clients that were still joining have to connect again. */
		Travels = 4,
		Kicked = 14,
		/** The other side has sent something invalid. */
		Unreadable = 44
	};
}

/** Connection of a server to a client, or of a client to its server. On the server, it also stands for the player at the other end. */
UCLASS(Config = Engine, Transient, Within = NetDriver)
class ENGINE_API UNetConnection : public UPlayer
{
	GENERATED_BODY()

public:
	explicit UNetConnection(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UNetConnection() override;

	/**
	 * Ends the connection, after telling the other side the reason. The player's controller and pawn stay valid until the running call has
	 * returned.
	 */
	virtual void Close(int32 result = 0, const FString& text = FString());
	bool IsClosed() const { return bClosed; }
	/** Server: removes the player from the game at once. After Close, the net driver does that by itself. */
	void CleanUp();
	/** Seconds since the last packet from the other side. */
	double GetSilence() const;
	UNetDriver* GetDriver() const;
	AActor* GetViewTarget() const { return ViewTarget; }
	FString LowLevelGetRemoteAddress(bool appendPort = false) const;
	/** Returns true once the other side has shown that it has the encryption key. From then on, only encrypted packets are accepted. */
	bool IsEncrypted() const;
	/** Sends the calls that a test has held back. */
	void ReleaseCalls();
	int64 GetBytesSent() const;
	int64 GetCallsSent() const;
	/** Returns true if the two objects are the two sides of one connection, which is possible if server and client run in one process. */
	bool IsOtherEndOf(const UNetConnection& other) const;

	/** Null until the player has joined. */
	UPROPERTY()
	TObjectPtr<AActor> OwningActor;
	UPROPERTY()
	TObjectPtr<AActor> ViewTarget;
	UPROPERTY()
	TObjectPtr<UPackageMap> PackageMap;
	/** Time from one side to the other, in seconds. */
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
