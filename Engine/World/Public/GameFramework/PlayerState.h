#pragma once

#include "GameFramework/Info.h"
#include "GameFramework/OnlineReplStructs.h"
#include "PlayerState.generated.h"

class AController;
class APawn;
class APlayerController;

/**
 * State of a player, shared by server and clients. The server keeps it when the player leaves, and uses it again when the player returns.
 */
UCLASS(Config = Game, NotPlaceable)
class ENGINE_API APlayerState : public AInfo
{
	GENERATED_BODY()

public:
	explicit APlayerState(const FObjectInitializer& initializer = FObjectInitializer::Get());

	FString GetPlayerName() const { return PlayerName; }
	virtual void SetPlayerName(const FString& name);
	int32 GetPlayerId() const { return PlayerId; }
	void SetPlayerId(int32 id) { PlayerId = id; }
	const FUniqueNetIdRepl& GetUniqueId() const { return UniqueId; }
	void SetUniqueId(const FUniqueNetIdRepl& id);
	/** Returns null on a client, except for the local player. */
	APlayerController* GetPlayerController() const;
	AController* GetOwningController() const;
	APawn* GetPawn() const { return PawnPrivate; }
	template <typename T>
	T* GetPawn() const
	{
		return Cast<T>(GetPawn());
	}
	/** Returns true if the player has left. */
	bool IsInactive() const { return bIsInactive; }
	void SetIsInactive(bool inactive) { bIsInactive = inactive; }
	bool IsABot() const { return bIsABot; }
	void SetIsABot(bool bot) { bIsABot = bot; }

	/** Called on the owning client when its controller exists. */
	virtual void ClientInitialize(AController* controller);
	/** Copies the values of this state to `playerState`. Not called by the engine. */
	virtual void CopyProperties(APlayerState* playerState);
	/** Called on the stored state of a returning player. `playerState` is the temporary one of the login. */
	virtual void OverrideWith(APlayerState* playerState);
	virtual void OnReactivated() {}
	/** Called on the server at login. */
	virtual void RegisterPlayerWithSession(bool wasFromInvite) {}
	/** Called when the player leaves the game. */
	virtual void UnregisterPlayerWithSession() {}

	void PostInitializeComponents() override;
	void Destroyed() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	UFUNCTION()
	virtual void OnRep_PlayerName() {}
	UFUNCTION()
	virtual void OnRep_bIsInactive();

protected:
	friend class APawn;

	UPROPERTY(ReplicatedUsing = OnRep_PlayerName)
	FString PlayerName;
	UPROPERTY(Replicated)
	int32 PlayerId = 0;
	UPROPERTY(Replicated)
	FUniqueNetIdRepl UniqueId;
	UPROPERTY(Replicated)
	uint8 bIsABot : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_bIsInactive)
	uint8 bIsInactive : 1 = false;
	UPROPERTY()
	TObjectPtr<APawn> PawnPrivate;
};
