#pragma once

#include "Interface/QPHUDBase.h"
#include "QPMainMenuHUD.generated.h"

UCLASS()
class VARNHOLT_API AQPMainMenuHUD : public AQPHUDBase
{
	GENERATED_BODY()
public:
	void Native_ShowMainMenu() { ShowMainMenu(); }
	UFUNCTION(BlueprintImplementableEvent)
	void ShowMainMenu();
};
