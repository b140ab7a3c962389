#pragma once

#include "GameFramework/Info.h"
#include "GameFramework/OnlineReplStructs.h"
#include "PlayerState.generated.h"

class AController;
class APawn;
class APlayerController;

/** What every machine knows of a player. Stays on the server when the player leaves, and is taken up again. */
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
	/** Null on a client for everybody else. */
	APlayerController* GetPlayerController() const;
	AController* GetOwningController() const;
	APawn* GetPawn() const { return PawnPrivate; }
	template <typename T>
	T* GetPawn() const
	{
		return Cast<T>(GetPawn());
	}
	/** The player has left. */
	bool IsInactive() const { return bIsInactive; }
	void SetIsInactive(bool inactive) { bIsInactive = inactive; }
	bool IsOnlyASpectator() const { return bOnlySpectator; }
	void SetIsOnlyASpectator(bool spectator) { bOnlySpectator = spectator; }
	bool IsABot() const { return bIsABot; }
	void SetIsABot(bool bot) { bIsABot = bot; }

	/** On the owning client, once its controller is there. */
	virtual void ClientInitialize(AController* controller);
	/** Into another state that takes this one's place. The game mode never needs it: whoever comes back gets the state that was kept. */
	virtual void CopyProperties(APlayerState* playerState);
	/** The player who returns to this state goes on as who joined just now, with that state's name and id. */
	virtual void OverrideWith(APlayerState* playerState);
	virtual void OnReactivated() {}
	/** Server, at login. */
	virtual void RegisterPlayerWithSession(bool wasFromInvite) {}
	/** When the player leaves, whether the state is kept or not. */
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
	uint8 bOnlySpectator : 1 = false;
	UPROPERTY(Replicated)
	uint8 bIsABot : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_bIsInactive)
	uint8 bIsInactive : 1 = false;
	UPROPERTY()
	TObjectPtr<APawn> PawnPrivate;
};
