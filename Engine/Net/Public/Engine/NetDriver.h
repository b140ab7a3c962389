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
class FProperty;
class INetTransport;
class UNetConnection;
class UReplicationGraph;
class UWorld;
struct FJoinAttempt;
struct FNetAddress;

/**
 * Replicates the actors of a world. A server has one connection for each client, a client has one to the server.
 *
 * Received packets are handled before the world's tick. The server sends changes after the tick, in a "net pass".
 */
UCLASS(Config = Engine, Transient)
class ENGINE_API UNetDriver : public UObject
{
	GENERATED_BODY()

public:
	explicit UNetDriver(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UNetDriver() override;

	/** Client: starts to connect to the host in the URL. Returns false and an error message if this is impossible. */
	virtual bool InitConnect(const FURL& url, FString& error);
	/** Server: listens for clients at the port in the URL. Returns false and an error message if this is impossible. */
	virtual bool InitListen(const FURL& url, FString& error);
	virtual void Shutdown();
	/** Sets the world whose actors are replicated from now on. */
	void SetWorld(UWorld* world);
	UWorld* GetWorld() const final { return World; }
	bool IsServer() const { return Server != nullptr; }
	virtual ENetMode GetNetMode() const;
	/** Seconds since the driver was opened, independent of the game's own clock. */
	double GetTime() const { return Time; }
	/** Real duration of the last frame, in seconds. */
	float GetFrameSeconds() const { return FrameSeconds; }

	/** Handles received packets. Called before the world's tick. */
	virtual void TickDispatch(float deltaTime);
	/** Sends queued messages, and on the server also the changes of actors. Called after the world's tick. */
	virtual void TickFlush(float deltaTime);

	/** Sends a remote call on the actor, or on `subObject` if set. Multicasts go to each client that has the object. */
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

	/** Called when the other side has ended a connection, or has been silent for too long. */
	void OnConnectionLost(UNetConnection& connection, ENetworkFailure::Type failure, const FString& text);

	/**
	 * For tests on a server: calls `report` for each replicated member that has changed, but is not sent because no code has marked it or
	 * woken its actor.
	 */
	void FindUnmarkedChanges(TFunctionRef<void(const UObject&, const FProperty&)> report) const;

	/** Lets tests drop or delay messages. Null in normal play. */
	TUniquePtr<FNetInterference> Interference;

	/** Set on a client, null on the server. */
	UPROPERTY()
	TObjectPtr<UNetConnection> ServerConnection;
	/** Client: id with which the player logs in. */
	FUniqueNetIdRepl PlayerId;
	/** Connections to clients, in the order in which they connected. */
	UPROPERTY()
	TArray<TObjectPtr<UNetConnection>> ClientConnections;
	UPROPERTY(Config)
	int32 NetServerMaxTickRate = 30;
	UPROPERTY(Config)
	int32 MaxClientRate = 15000;
	UPROPERTY(Config)
	int32 MaxInternetClientRate = 10000;
	/** Seconds within which a new connection has to log in. */
	UPROPERTY(Config)
	float LoginTimeout = 15.f;
	/** Seconds without a packet after which a connection counts as lost. Applies until the player has a controller. */
	UPROPERTY(Config)
	float InitialConnectTimeout = 120.f;
	/** Seconds without a packet after which a connection counts as lost. Applies once the player has a controller. */
	UPROPERTY(Config)
	float ConnectionTimeout = 60.f;
	UPROPERTY(Config)
	int32 MaxConnections = 128;
	/** Maximum number of connections from one address that have not joined the game yet. */
	UPROPERTY(Config)
	int32 MaxJoiningFromAddress = 16;
	/** Class of the replication graph on servers, which decides which actors each client receives. */
	UPROPERTY(Config)
	FString ReplicationDriverClassName;

protected:
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UReplicationGraph> ReplicationGraph;

private:
	void FlushLines();
	void DeliverLastMessages();
	void ReceiveAll();
	void ReceivePacket(UNetConnection& connection, TConstArrayView<uint8> packet);
	void ReceiveAnswer(const FNetAddress& from, TConstArrayView<uint8> datagram);
	void ReceiveNewcomer(const FNetAddress& from, TConstArrayView<uint8> datagram);
	UNetConnection* FindConnection(const FNetAddress& address, uint32 session) const;
	/** Makes room for a new client, if necessary by disconnecting one that has not joined yet. Returns false if this fails. */
	bool MakeRoom(const FNetAddress& from, bool& outIsFull);
	void AskServer();
	/** Starts the handshake again from the beginning. */
	void StartOver();
	void EndConnections();
	void EndConnection(UNetConnection& connection);
	void RemoveConnection(int32 index);

	TUniquePtr<FHandshake> Handshake;
	TUniquePtr<INetTransport> Transport;
	TUniquePtr<FNetServer> Server;
	double Time = 0;
	float FrameSeconds = 0;

	// Connection attempts

	FURL ServerURL;
	TUniquePtr<FJoinAttempt> Attempt;
	/** Server: number of new connections in this frame. */
	int32 NumNewcomers = 0;
};
