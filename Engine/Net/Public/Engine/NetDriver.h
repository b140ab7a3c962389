#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineBaseTypes.h"
#include "Engine/EngineTypes.h"
#include "UObject/ObjectGlobals.h"
#include "NetDriver.generated.h"

class AActor;
class UNetConnection;
class UReplicationGraph;
class UWorld;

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

	/** Opens the line: to a host, or for clients to come. The error says why it did not. */
	virtual bool InitConnect(const FURL& url, FString& error);
	virtual bool InitListen(const FURL& url, FString& error);
	virtual void Shutdown();
	void SetWorld(UWorld* world);
	UWorld* GetWorld() const final { return World; }
	bool IsServer() const { return ServerConnection == nullptr; }
	virtual ENetMode GetNetMode() const;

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
	virtual void NotifyStreamingLevelUnload(class ULevel* level);

	UReplicationGraph* GetReplicationGraph() const { return ReplicationGraph; }

	/** Set on a client, null on the server. */
	UPROPERTY()
	TObjectPtr<UNetConnection> ServerConnection;
	/** In the order in which they joined. */
	UPROPERTY()
	TArray<TObjectPtr<UNetConnection>> ClientConnections;
	UPROPERTY(Config)
	int32 NetServerMaxTickRate = 30;
	UPROPERTY(Config)
	int32 MaxClientRate = 15000;
	UPROPERTY(Config)
	int32 MaxInternetClientRate = 10000;

protected:
	UPROPERTY()
	TObjectPtr<UWorld> World;
	UPROPERTY()
	TObjectPtr<UReplicationGraph> ReplicationGraph;
};
