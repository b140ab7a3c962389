#pragma once

#include "Blueprint/UserWidget.h"
#include "QPInteractWidget.generated.h"

/** A window that players open at something in the world. */
UCLASS(Abstract)
class VARNHOLT_API UQPInteractWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	// What its player cannot do while it is open.

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mDisablePlayerActions = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mDisableBuildGunActions = true;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mDisablePlayerEquipmentManagement = true;
	/** A button that is held when it opens or closes is let go. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mFlushMouseKeysOnOpen = false;
};
