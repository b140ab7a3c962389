#include "Decor/Signs/QPSignPrefabWidget.h"

#include "Components/Image.h"
#include "Components/RichTextBlock.h"

template <typename From, typename To>
static void CopyWidgets(const TMap<FString, From>& from, TMap<FString, To>& out_to)
{
	out_to.Reset();
	for (const auto& [name, widget] : from)
	{
		out_to.Add(name, widget);
	}
}

void UQPSignPrefabWidget::SetNameToTextWidgetMap(TMap<FString, URichTextBlock*>& nameToTextWidget)
{
	CopyWidgets(nameToTextWidget, mNameToTextWidget);
}

void UQPSignPrefabWidget::SetNameToIconWidgetMap(TMap<FString, UImage*>& nameToIconWidget)
{
	CopyWidgets(nameToIconWidget, mNameToIconWidget);
}

TMap<FString, URichTextBlock*> UQPSignPrefabWidget::GetNameToTextWidgetMap() const
{
	TMap<FString, URichTextBlock*> widgets;
	CopyWidgets(mNameToTextWidget, widgets);
	return widgets;
}

TMap<FString, UImage*> UQPSignPrefabWidget::GetNameToIconWidgetMap() const
{
	TMap<FString, UImage*> widgets;
	CopyWidgets(mNameToIconWidget, widgets);
	return widgets;
}

void UQPSignPrefabWidget::OnToggleBackground(bool show)
{
	if (UWidget* const background = GetWidgetFromName(TEXT("mBackground")))
	{
		background->SetVisibility(show ? ESlateVisibility::HitTestInvisible : ESlateVisibility::Collapsed);
	}
}
