#include "Interface/QPBaseUI.h"

#include "GameFramework/PlayerController.h"
#include "Interface/QPHUDBase.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "VarnholtLog.h"

void UQPBaseUI::NativeConstruct()
{
	const APlayerController* const player = GetOwningPlayer();
	if (AQPHUDBase* const hud = player ? player->GetHUD<AQPHUDBase>() : nullptr)
	{
		hud->SetBaseUI(this);
	}
	Super::NativeConstruct();
}

void UQPBaseUI::NativeTick(const FGeometry& geometry, float deltaTime)
{
	ShowPendingPopup();
	Super::NativeTick(geometry, deltaTime);
}

void UQPBaseUI::ShowPendingPopup()
{
	if (!mActivePopup)
	{
		ShowPopup();
	}
}

void UQPBaseUI::AddPopup(FText Title, FText Body, const FPopupConfirmClicked& ConfirmClickDelegate, EPopupId PopupID,
	TSubclassOf<UUserWidget> popupClass)
{
	FPopupData data;
	data.Title = Title;
	data.Body = Body;
	data.ID = PopupID;
	data.PopupClass = popupClass;
	data.PopupConfirmClickedDelegate = ConfirmClickDelegate;
	AddPopupToQueue(data);
}

void UQPBaseUI::ShowPopup()
{
	if (mPopupDataQueue.IsEmpty())
	{
		return;
	}
	const FPopupData data = mPopupDataQueue[0];
	mPopupDataQueue.RemoveAt(0);
	mPendingPopupData = data;
	SetPopup(CreatePopupWidget(data));
	// The popup may have been removed while the Blueprint was creating its widget.
	const bool isWanted = mPendingPopupData.IsSet();
	mPendingPopupData.Reset();
	if (!isWanted)
	{
		ClosePopup();
	}
	else if (mActivePopup)
	{
		mActivePopup->TakeData(data);
	}
	else
	{
		UE_LOG(LogUI, Warning, TEXT("%s: content has no widget for the popup \"%s\"."), *GetName(), *data.Title.ToString());
		data.PopupClosedDelegate.ExecuteIfBound(false);
	}
}

void UQPBaseUI::PopPopupQueue()
{
	if (!mPopupDataQueue.IsEmpty())
	{
		const FPopupClosed closed = mPopupDataQueue[0].PopupClosedDelegate;
		mPopupDataQueue.RemoveAt(0);
		closed.ExecuteIfBound(false);
	}
}

void UQPBaseUI::ClearPopupQueueOfClass(TSubclassOf<UUserWidget> popupClass)
{
	mPopupDataQueue.RemoveAll([popupClass](const FPopupData& data) { return data.PopupClass == popupClass; });
}

void UQPBaseUI::ClearPopupQueueAndPopupOfContentClass(TSubclassOf<UQPPopupWidgetContent> contentClass)
{
	const auto isMeant = [contentClass](const UQPPopupWidgetContent* content)
	{ return contentClass && content && content->IsA(contentClass); };
	mPopupDataQueue.RemoveAll([&isMeant](const FPopupData& data) { return isMeant(data.PopupContent); });
	if (mActivePopup && isMeant(mActivePopup->GetContent()))
	{
		ClosePopup();
	}
	if (mPendingPopupData && isMeant(mPendingPopupData->PopupContent))
	{
		mPendingPopupData.Reset();
	}
}
