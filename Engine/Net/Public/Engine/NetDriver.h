#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "GameFramework/OnlineReplStructs.h"
#include "Net/NetInterference.h"
#include "UObject/ObjectGlobals.h"
#include "NetDriver.generated.h"

class AActor;
class FHandshake;
class FNetServer;
class INetTransport;
class UNetConnection;
class UReplicationGraph;
class UWorld;
struct FJoinAttempt;
struct FNetAddress;

/**
 * Keeps the copies of a world's actors in step: on the server one connection for each client, on a client one to the server.
 *
 * Arrived packets are handled before the world's frame, the net pass runs after it.
 */
UCLASS(Config = Engine, Transient)
class ENGINE_API UNetDriver : public UObject
{
	GENERATED_BODY()

public:
	explicit UNetDriver(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UNetDriver() override;

	/** Opens the line: to a host, or for clients to come. The error says why it did not. */
	virtual bool InitConnect(const FURL& url, FString& error);
	virtual bool InitListen(const FURL& url, FString& error);
	virtual void Shutdown();
	/** The world whose actors are kept in step from now on. */
	void SetWorld(UWorld* world);
	UWorld* GetWorld() const final { return World; }
	bool IsServer() const { return Server != nullptr; }
	virtual ENetMode GetNetMode() const;
	/** Seconds since the line was opened, whatever the game's own clock does. */
	double GetTime() const { return Time; }
	/** How long the last frame really took. */
	float GetFrameSeconds() const { return FrameSeconds; }

	/** Before the world's frame: handles what has arrived. */
	virtual void TickDispatch(float deltaTime);
	/** After it: the net pass. */
	virtual void TickFlush(float deltaTime);

	/** Sends a call on the actor's owning connection, to the actor or to an object below it. */
	virtual void ProcessRemoteFunction(AActor* actor, UFunction* function, void* parameters, FOutParmRec* outParameters,
		FFrame* stack, UObject* subObject = nullptr);

	virtual void AddNetworkActor(AActor* actor);
	virtual void RemoveNetworkActor(AActor* actor);
	virtual void NotifyActorDestroyed(AActor* actor, bool isSeamlessTravel = false);
	virtual void NotifyActorTearOff(AActor* actor);
	virtual void NotifyActorDormancyChange(AActor* actor, ENetDormancy oldDormancy);
	virtual void FlushActorDormancy(AActor* actor);
	virtual void ForceNetUpdate(AActor* actor);

	UReplicationGraph* GetReplicationGraph() const { return ReplicationGraph; }

	/** The other side has ended a connection, or is silent. */
	void OnConnectionLost(UNetConnection& connection, ENetworkFailure::Type failure, const FString& text);

	/** For tests. Null in play. */
	TUniquePtr<FNetInterference> Interference;

	/** Set on a client, null on the server. */
	UPROPERTY()
	TObjectPtr<UNetConnection> ServerConnection;
	/** On a client: as whom the player logs in. */
	FUniqueNetIdRepl PlayerId;
	/** In the order in which they joined. */
	UPROPERTY()
	TArray<TObjectPtr<UNetConnection>> ClientConnections;
	UPROPERTY(Config)
	int32 NetServerMaxTickRate = 30;
	UPROPERTY(Config)
	int32 MaxClientRate = 15000;
	UPROPERTY(Config)
	int32 MaxInternetClientRate = 10000;
	/** Seconds in which whoever connects has to say who they are. */
	UPROPERTY(Config)
	float LoginTimeout = 15.f;
	/** Seconds of silence after which a connection counts as lost: while it loads, and in play. */
	UPROPERTY(Config)
	float InitialConnectTimeout = 120.f;
	UPROPERTY(Config)
	float ConnectionTimeout = 60.f;
	UPROPERTY(Config)
	int32 MaxConnections = 128;
	/** Connections from one address that do not play yet. */
	UPROPERTY(Config)
	int32 MaxJoiningFromAddress = 16;
	/** The replication graph of servers. None: each actor is asked whom it concerns. */
	UPROPERTY(Config)
	FString ReplicationDriverClassName;

protected:
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UReplicationGraph> ReplicationGraph;

private:
	void FlushLines();
	void SayLastWords();
	void ReceiveAll();
	void ReceivePacket(UNetConnection& connection, TConstArrayView<uint8> packet);
	void ReceiveAnswer(const FNetAddress& from, TConstArrayView<uint8> datagram);
	void ReceiveNewcomer(const FNetAddress& from, TConstArrayView<uint8> datagram);
	UNetConnection* FindConnection(const FNetAddress& address, uint32 session) const;
	/** Whether one more may come from there. Others who only keep a place may lose it. */
	bool MakeRoom(const FNetAddress& from, bool& outIsFull);
	void AskServer();
	/** As if the server had not been asked yet. */
	void StartOver();
	void EndConnections();
	void EndConnection(UNetConnection& connection);
	void RemoveConnection(int32 index);

	TUniquePtr<FHandshake> Handshake;
	TUniquePtr<INetTransport> Transport;
	TUniquePtr<FNetServer> Server;
	double Time = 0;
	float FrameSeconds = 0;

	// Client, until the server answers.

	FURL ServerURL;
	TUniquePtr<FJoinAttempt> Attempt;
	/** New connections in this frame. */
	int32 NumNewcomers = 0;
	/** The last connections that ended. */
	TArray<uint32> SpentSessions;
	uint32 NumSpent = 0;
};
