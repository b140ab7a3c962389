#pragma once

#include "Components/ActorComponent.h"
#include "QPFrontendStateComponent.generated.h"

class UOnlineAsyncOperation;
enum class ENetlaceMode : uint8;

/**
 * Belongs to the world of the main menu: shows the menu and logs in the person at this machine, as they want to play online. Once that is
 * done, they join the session for which the game was started.
 */
UCLASS()
class VARNHOLT_API UQPFrontendStateComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

protected:
	/** The person has changed their mind. */
	UFUNCTION()
	void OnNetlaceModeChanged(ENetlaceMode mode);

private:
	void StartAuthentication(FName name);
	void OnAuthenticationFinished(UOnlineAsyncOperation* sequence);
	void JoinStartupSession();

	/** The one that counts: others may still run. */
	UPROPERTY(Transient)
	TObjectPtr<UOnlineAsyncOperation> mAuthenticationSequence;
	/** Because the person asked for it just now. */
	bool mIsEnablingCrossPlay = false;
};
