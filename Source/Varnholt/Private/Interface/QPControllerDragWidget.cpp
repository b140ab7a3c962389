#include "Interface/QPControllerDragWidget.h"

#include "Framework/Application/SlateApplication.h"
#include "Layout/WidgetPath.h"

void UQPControllerDragWidget::NativeConstruct()
{
	Super::NativeConstruct();
	FocusChangingHandle = FSlateApplication::Get().OnFocusChanging().AddWeakLambda(
		this, [this](const FFocusEvent&, const FWeakWidgetPath&, const TSharedPtr<SWidget>&, const FWidgetPath&,
				  const TSharedPtr<SWidget>&) { HandleFocusChanged(); });
}

void UQPControllerDragWidget::NativeDestruct()
{
	Super::NativeDestruct();
	if (FocusChangingHandle.IsValid())
	{
		FSlateApplication::Get().OnFocusChanging().Remove(FocusChangingHandle);
		FocusChangingHandle.Reset();
	}
}
