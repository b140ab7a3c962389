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
	bool IsSpectator() const { return bIsSpectator; }
	void SetIsSpectator(bool spectator) { bIsSpectator = spectator; }
	bool IsOnlyASpectator() const { return bOnlySpectator; }
	void SetIsOnlyASpectator(bool spectator) { bOnlySpectator = spectator; }
	bool IsABot() const { return bIsABot; }
	void SetIsABot(bool bot) { bIsABot = bot; }
	/** Milliseconds there and back. */
	float GetPingInMilliseconds() const { return ExactPing; }

	/** On the owning client, once its controller is there. */
	virtual void ClientInitialize(AController* controller) {}
	/** Into the state that takes this one's place, on reconnect and on travel. */
	virtual void CopyProperties(APlayerState* playerState);
	virtual void OverrideWith(APlayerState* playerState);
	virtual void OnDeactivated();
	virtual void OnReactivated();
	virtual void RegisterPlayerWithSession(bool wasFromInvite);
	virtual void UnregisterPlayerWithSession();
	/** A copy for the inactive list. */
	virtual APlayerState* Duplicate();

	void PostInitializeComponents() override;
	void Destroyed() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	UFUNCTION()
	virtual void OnRep_PlayerName() {}
	UFUNCTION()
	virtual void OnRep_bIsInactive();
	UFUNCTION()
	virtual void OnRep_UniqueId();

	FString SavedNetworkAddress;
	float ExactPing = 0.f;

protected:
	friend class APawn;

	UPROPERTY(ReplicatedUsing = OnRep_PlayerName)
	FString PlayerName;
	UPROPERTY(Replicated)
	int32 PlayerId = 0;
	UPROPERTY(ReplicatedUsing = OnRep_UniqueId)
	FUniqueNetIdRepl UniqueId;
	UPROPERTY(Replicated)
	uint8 bIsSpectator : 1 = false;
	UPROPERTY(Replicated)
	uint8 bOnlySpectator : 1 = false;
	UPROPERTY(Replicated)
	uint8 bIsABot : 1 = false;
	UPROPERTY(ReplicatedUsing = OnRep_bIsInactive)
	uint8 bIsInactive : 1 = false;
	UPROPERTY()
	TObjectPtr<APawn> PawnPrivate;
};
