#include "Blueprint/UserWidgetPool.h"

UUserWidget* FUserWidgetPool::GetOrCreate(TSubclassOf<UUserWidget> type)
{
	const int32 idle =
		InactiveWidgets.IndexOfByPredicate([&type](const UUserWidget* widget) { return widget && widget->GetClass() == type; });
	UUserWidget* widget = nullptr;
	if (idle != INDEX_NONE)
	{
		widget = InactiveWidgets[idle];
		InactiveWidgets.RemoveAt(idle);
	}
	else if ((widget = CreateWidget(Owner.Get(), type)))
	{
		SlateWidgets.Add(widget->TakeWidget());
	}
	if (widget)
	{
		ActiveWidgets.Add(widget);
	}
	return widget;
}

void FUserWidgetPool::Release(UUserWidget* widget)
{
	if (widget && ActiveWidgets.Remove(widget) > 0)
	{
		InactiveWidgets.Add(widget);
	}
}

void FUserWidgetPool::ResetPool()
{
	ActiveWidgets.Empty();
	InactiveWidgets.Empty();
	SlateWidgets.Empty();
}
