#include "SampleButtons.h"

#include "Blueprint/UserWidget.h"
#include "Blueprint/WidgetTree.h"
#include "Components/Button.h"

void BindSampleButtons(UUserWidget& widget)
{
	widget.WidgetTree->ForEachWidget(
		[&widget](UWidget* part)
		{
			UButton* const button = Cast<UButton>(part);
			if (button && widget.FindFunction(button->GetFName()))
			{
				FScriptDelegate call;
				call.BindUFunction(&widget, button->GetFName());
				button->OnClicked.AddUnique(call);
			}
		});
}
