#pragma once

#include "UObject/Interface.h"
#include "SampleListed.generated.h"

class USampleListWindow;

UINTERFACE(Blueprintable)
class SAMPLESCRIPTS_API USampleListed : public UInterface
{
	GENERATED_BODY()
};

/**
 * An object that lists its own settings in `Window_Thing`. The window itself shows recipe, power and contents.
 *
 *	"Build_Gong": {
 *		"interfaces": ["SampleListed"], "events": { "ListSettings": "Gong.ListSettings" },
 *		"mIsUseable": true, "mInteractWidgetClass": "Window_Thing", ...
 *
 *	const FScriptBodyRegistration ListGong(TEXT("Gong.ListSettings"),
 *		MakeScriptBody([](AQPBuildableGong* self, USampleListWindow* window)
 *			{ window->Add(TEXT("Is silent"), {{TEXT("Strike"), [=] { window->Ask<UGongRequests>()->Server_Strike(self); }}}); }));
 *
 * The window leaves out inventories that the object has listed with `ListItems` or `ListPockets`.
 */
class SAMPLESCRIPTS_API ISampleListed
{
	GENERATED_BODY()
public:
	/** Called on the player's computer, several times per second while the window is open. */
	UFUNCTION(BlueprintImplementableEvent)
	void ListSettings(USampleListWindow* window);
};
