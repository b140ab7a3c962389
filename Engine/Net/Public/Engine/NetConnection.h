#pragma once

#include "Engine/Player.h"
#include "GameFramework/OnlineReplStructs.h"
#include "UObject/ObjectGlobals.h"
#include "NetConnection.generated.h"

class AActor;
class FNetLine;
class UNetDriver;
class UPackageMap;

/** Why a connection ends. Callers may use numbers of their own. */
namespace ENetCloseResult
{
	enum Type : int32
	{
		Success = 0,
		/** The game does not let the player in. */
		Refused = 1,
		/** The two speak different versions, and that side has the older one. */
		OutdatedClient = 2,
		OutdatedServer = 3,
		/** The server goes on to another map, and whoever was still on the way in shall come again. */
		Travels = 4,
		/** Somebody who may do so has thrown the player out. */
		Kicked = 14,
		/** What the other side sent makes no sense. */
		Unreadable = 44
	};
}

/** A line to another machine, and on the server the player at its other end. */
UCLASS(Config = Engine, Transient, Within = NetDriver)
class ENGINE_API UNetConnection : public UPlayer
{
	GENERATED_BODY()

public:
	explicit UNetConnection(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UNetConnection() override;

	/** The text reaches the other side first. Controller and pawn stay valid until the running call has returned. */
	virtual void Close(int32 result = 0, const FString& text = FString());
	bool IsClosed() const { return bClosed; }
	/** Server: the player leaves the game now. After Close that happens in the next frame. */
	void CleanUp();
	/** Seconds since something was heard of the other side. */
	double GetSilence() const;
	UNetDriver* GetDriver() const;
	AActor* GetViewTarget() const { return ViewTarget; }
	FString LowLevelGetRemoteAddress(bool appendPort = false) const;
	/** Whatever the other side says was said by whoever has the key. */
	bool IsEncrypted() const;
	/** Sends the calls that a test has held. */
	void ReleaseCalls();
	int64 GetBytesSent() const;
	int64 GetCallsSent() const;
	/** Whether the two are the ends of one line, for those who have both in one process. */
	bool IsOtherEndOf(const UNetConnection& other) const;

	/** Null until the player has logged in. */
	UPROPERTY()
	TObjectPtr<AActor> OwningActor;
	UPROPERTY()
	TObjectPtr<AActor> ViewTarget;
	UPROPERTY()
	TObjectPtr<UPackageMap> PackageMap;
	/** Seconds from one side to the other. */
	float AvgLag = 0.f;
	/** What the client said when it came. */
	FString RequestURL;
	FUniqueNetIdRepl PlayerId;

	/** What the net driver does the work with. */
	FNetLine& GetLine() const { return *Line; }

private:
	friend class UNetDriver;

	TUniquePtr<FNetLine> Line;
	bool bClosed = false;
};
