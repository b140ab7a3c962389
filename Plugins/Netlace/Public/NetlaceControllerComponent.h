#pragma once

#include "Components/ActorComponent.h"
#include "SessionInformation.h"
#include "NetlaceControllerComponent.generated.h"

/**
 * Represents a player in an online session.
 *
 * Sends the session settings of the host to the guests, so that their session objects have the same content.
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
	/** Returns the session of the local user, or null. */
	USessionInformation* FindSession() const;
	void TakeSettings();
	UFUNCTION()
	void OnRep_Session();

	UPROPERTY(ReplicatedUsing = OnRep_Session)
	FGuid SessionId;
	UPROPERTY(ReplicatedUsing = OnRep_Session)
	TArray<FCustomOnlineSessionSetting> SessionSettings;
	/** Set on the host only. */
	TWeakObjectPtr<USessionInformation> HostedSession;
};
