#pragma once

#include "Async/Future.h"
#include "Components/ActorComponent.h"
#include "Templates/SubclassOf.h"
#include "QPFrontendStateComponent.generated.h"

class UOnlineAsyncOperation;
class UQPNetlaceModeModel;
class UQPPopupWidgetContent;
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

	/**
	 * Asks the person how they want to play online. Their answer is remembered, and logs them in anew.
	 *
	 * @param question   what the popup shows; it changes the UQPNetlaceModeModel that it gets as its instigator
	 * @return the answer; the mode as it was, when the person closes the popup without one, or the menu is left or asks again before
	 */
	TFuture<ENetlaceMode> AskForNetlaceMode(TSubclassOf<UQPPopupWidgetContent> question);

protected:
	/** The popup has closed: its model holds the answer. */
	UFUNCTION()
	void OnlineModeSelectionConfirmed(bool popupConfirmed);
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
	/** Null while nobody is asked. */
	UPROPERTY(Transient)
	TObjectPtr<UQPNetlaceModeModel> mNetlaceModeModel;
	TOptional<TPromise<ENetlaceMode>> mPendingNetlaceMode;
	/** Because the person asked for it just now. */
	bool mIsEnablingCrossPlay = false;
};
