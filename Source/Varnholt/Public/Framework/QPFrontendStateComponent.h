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
 * Belongs to the world of the main menu. Shows the menu, and logs in the local player with the online mode that they have chosen. If the
 * game was started to join a session, then joins that session.
 */
UCLASS()
class VARNHOLT_API UQPFrontendStateComponent : public UActorComponent
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	/**
	 * Asks the player for an online mode. Saves the answer, and logs the player in again.
	 *
	 * @param question   class of the popup's content. Its mInstigator is set to a UQPNetlaceModeModel, which receives the answer
	 * @return the chosen mode, or the current one if the popup is closed without an answer
	 */
	TFuture<ENetlaceMode> AskForNetlaceMode(TSubclassOf<UQPPopupWidgetContent> question);

protected:
	/** Called when the popup was closed. mNetlaceModeModel contains the player's answer. */
	UFUNCTION()
	void OnlineModeSelectionConfirmed(bool popupConfirmed);
	UFUNCTION()
	void OnNetlaceModeChanged(ENetlaceMode mode);

private:
	void StartAuthentication(FName name);
	void OnAuthenticationFinished(UOnlineAsyncOperation* sequence);
	void JoinStartupSession();

	/** Latest login operation. Earlier operations may still be running, but their results are ignored. */
	UPROPERTY(Transient)
	TObjectPtr<UOnlineAsyncOperation> mAuthenticationSequence;
	/** Model of the popup that asks the player for an online mode. Null while this popup is closed. */
	UPROPERTY(Transient)
	TObjectPtr<UQPNetlaceModeModel> mNetlaceModeModel;
	TOptional<TPromise<ENetlaceMode>> mPendingNetlaceMode;
	/** True while the player logs in to enable cross-play. If the login fails, cross-play is switched off again. */
	bool mIsEnablingCrossPlay = false;
};
