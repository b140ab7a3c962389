#include "SampleMenuPages.h"

#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Interface/QPGenericListModel.h"
#include "Interface/QPListView.h"
#include "SampleListWindow.h"
#include "SampleMenu.h"
#include "SampleWidgets.h"
#include "Saving/SaveHeader.h"
#include "TimerManager.h"

FString TellPlayTime(const FSaveHeader& save)
{
	const FTimespan played = FTimespan::FromSeconds(save.PlayDurationSeconds);
	return FString::Printf(TEXT("%d:%02d h played"), int32(played.GetTotalHours()), played.GetMinutes());
}

/** Example: "saved 2026-12-29 17:14, 3:05 h played", in the player's time zone */
static FString TellSave(const FSaveHeader& save)
{
	const FDateTime time = save.SaveDateTime + (FDateTime::Now() - FDateTime::UtcNow());
	return TEXT("saved ") + time.ToString(TEXT("%Y-%m-%d %H:%M, ")) + TellPlayTime(save);
}

void USampleSavesPage::NativeConstruct()
{
	Super::NativeConstruct();
	BindSampleButtons(*this);
}

void USampleSavesPage::Delete()
{
	if (USampleMenu* const menu = GetTypedOuter<USampleMenu>())
	{
		menu->DeleteGame(ReadLine(*menu));
	}
}

void USampleSavesPage::Show(const TArray<FSaveHeader>& saves)
{
	UQPListView* const list = Cast<UQPListView>(GetWidgetFromName(TEXT("List")));
	if (!list)
	{
		return;
	}
	list->ClearListItems();
	for (const FSaveHeader& save : saves)
	{
		UQPGenericListEntryModel* const model = NewObject<UQPGenericListEntryModel>(this);
		model->SetTitle(FText::FromString(save.SaveName));
		model->SetBody(FText::FromString(TellSave(save)));
		UQPGenericListItemDescriptor* const item = NewObject<UQPGenericListItemDescriptor>(this);
		item->mObject = model;
		list->AddItem(item);
	}
}

void USampleSaveRow::NativeOnListItemObjectSet(UObject* item)
{
	const UQPGenericListEntryModel* const save = Cast<UQPGenericListEntryModel>(
		UQPGenericListItemDescriptor::CastGenericListItemDescriptor(item, UQPGenericListEntryModel::StaticClass()));
	USampleEntryButton* const button = Cast<USampleEntryButton>(GetWidgetFromName(TEXT("Load")));
	if (save && button)
	{
		const FString name = save->GetTitle().ToString();
		const auto load = [this, name]
		{
			if (USampleMenu* const menu = GetTypedOuter<USampleMenu>())
			{
				menu->LoadSave(name);
			}
		};
		button->Init(TEXT("Load ") + name, load);
		ShowText(*this, TEXT("Text"), save->GetBody());
	}
	IUserObjectListEntry::NativeOnListItemObjectSet(item);
}

// Page transitions

namespace
{
	constexpr float SlideSeconds = 0.2f;

	void Slide(UQPMenuBase* page, void (UQPMenuBase::*whenDone)())
	{
		FTimerHandle timer;
		page->GetWorld()->GetTimerManager().SetTimer(timer, page, whenDone, SlideSeconds);
	}
	const FScriptBodyRegistration Enter(
		TEXT("Menu.SlideIn"), MakeScriptBody([](UQPMenuBase* page, UWidget*) { Slide(page, &UQPMenuBase::OnMenuEnterDone); }));
	const FScriptBodyRegistration Exit(TEXT("Menu.SlideOut"), MakeScriptBody(
																  [](UQPMenuBase* page, UWidget*, bool isAtOnce)
																  {
																	  if (!isAtOnce)
																	  {
																		  Slide(page, &UQPMenuBase::OnMenuExitDone);
																	  }
																  }));
}
