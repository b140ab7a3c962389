#pragma once

#include "Blueprint/UserWidget.h"
#include "QPPushNotificationWidget.generated.h"

/** A short message at the edge of the screen, shown by UQPGameUI::PushNotificationWidget. */
UCLASS(Abstract)
class VARNHOLT_API UQPPushNotificationWidget : public UUserWidget
{
	GENERATED_BODY()
};
