#pragma once

#include "Engine/DeveloperSettings.h"
#include "Templates/SubclassOf.h"
#include "UObject/Class.h"
#include "UObject/SoftObjectPtr.h"
#include "QPUISettings.generated.h"

class UDataTable;
class UQPAudioMessage;
class UQPCreateOfflineSessionPrompt;
class UQPDebugOverlayWidget;
class UQPInteractWidget;
class UQPPopupWidgetContent;
class UUserWidget;

/** Widget classes that native code shows. */
UCLASS(Config = Game, DefaultConfig)
class VARNHOLT_API UQPUISettings : public UDeveloperSettings
{
	GENERATED_BODY()
public:
	static const UQPUISettings* Get() { return GetDefault<UQPUISettings>(); }

	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UUserWidget> mSettingUpServerWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UUserWidget> mJoinSessionWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UUserWidget> mConnectAccountsWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UUserWidget> mResetAccountLinkingWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPCreateOfflineSessionPrompt> mCreateOfflineSessionPrompt;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPDebugOverlayWidget> mDebugOverlayWidgetClass;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPInteractWidget> mEmoteMenuWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPInteractWidget> mAddMapMarkerWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPAudioMessage> mDefaultAudioMessageWidget;
	UPROPERTY(EditAnywhere, Config)
	TSoftObjectPtr<UDataTable> mErrorDescriptorTable;
	UPROPERTY(EditAnywhere, Config)
	TSoftClassPtr<UQPPopupWidgetContent> mDefaultErrorPopupClass;
};
