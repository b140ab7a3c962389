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
 * A thing that says itself what can be read and set at it. `Window_Thing` knows the rest: recipe, power and contents.
 *
 *	"Build_Gong": {
 *		"interfaces": ["SampleListed"], "events": { "ListSettings": "Gong.ListSettings" },
 *		"mIsUseable": true, "mInteractWidgetClass": "Window_Thing", ...
 *
 *	const FScriptBodyRegistration ListGong(TEXT("Gong.ListSettings"),
 *		MakeScriptBody([](AQPBuildableGong* self, USampleListWindow* window)
 *			{ window->Add(TEXT("Is silent"), {{TEXT("Strike"), [=] { window->Ask<UGongRequests>()->Server_Strike(self); }}}); }));
 *
 * What it lists of its contents by itself, with `ListItems` or `ListPockets`, the window leaves out.
 */
class SAMPLESCRIPTS_API ISampleListed
{
	GENERATED_BODY()
public:
	/** At the player's own machine, again and again while the window is open. */
	UFUNCTION(BlueprintImplementableEvent)
	void ListSettings(USampleListWindow* window);
};
