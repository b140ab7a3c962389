#pragma once

#include "Components/ActorComponent.h"
#include "SessionInformation.h"
#include "NetlaceControllerComponent.generated.h"

/**
 * Stands for a player's place in an online session.
 *
 * It tells guests what the host tells of the session, so that the session which they hold says the same as the host's.
 */
UCLASS()
class NETLACE_API UNetlaceControllerComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	UNetlaceControllerComponent();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

private:
	/** The one that the person at this machine is in; null for none. */
	USessionInformation* FindSession() const;
	void TakeSettings();
	UFUNCTION()
	void OnRep_Session();

	UPROPERTY(ReplicatedUsing = OnRep_Session)
	FGuid SessionId;
	UPROPERTY(ReplicatedUsing = OnRep_Session)
	TArray<FCustomOnlineSessionSetting> SessionSettings;
	/** On the host. */
	TWeakObjectPtr<USessionInformation> HostedSession;
};
