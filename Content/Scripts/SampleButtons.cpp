#include "SampleButtons.h"

#include "Blueprint/UserWidget.h"
#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"

void BindSampleButtons(UUserWidget& widget)
{
	BindSampleButtons(widget, widget);
}

void BindSampleButtons(const UUserWidget& widget, UObject& listener)
{
	widget.WidgetTree->ForEachWidget(
		[&listener](UWidget* part)
		{
			UButton* const button = Cast<UButton>(part);
			if (button && listener.FindFunction(button->GetFName()))
			{
				FScriptDelegate call;
				call.BindUFunction(&listener, button->GetFName());
				button->OnClicked.AddUnique(call);
			}
		});
}
