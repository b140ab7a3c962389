#include "SampleMenuPages.h"

#include "Blueprint/WidgetTree.h"
#include "Components/PanelWidget.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "Interface/QPGenericListModel.h"
#include "Interface/QPListView.h"
#include "LocalUserInfo.h"
#include "Online/QPSessionInformationModel.h"
#include "OnlineFriend.h"
#include "SampleContent.h"
#include "SampleListWindow.h"
#include "SampleMenu.h"
#include "SampleWidgets.h"
#include "Saving/SaveHeader.h"
#include "SessionInformation.h"
#include "TimerManager.h"

/** Replaces the buttons of the row. */
static void SetButtons(const UUserWidget& row, const TArray<USampleListWindow::FButton>& buttons)
{
	if (UPanelWidget* const place = Cast<UPanelWidget>(row.GetWidgetFromName(TEXT("Buttons"))))
	{
		place->ClearChildren();
		for (const auto& [caption, press] : buttons)
		{
			USampleEntryButton* const button = row.WidgetTree->ConstructWidget<USampleEntryButton>();
			button->Init(caption, press);
			place->AddChild(button);
		}
	}
}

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
	if (save)
	{
		const FString name = save->GetTitle().ToString();
		ShowText(*this, TEXT("Text"), save->GetBody());
		SetButtons(*this, {{TEXT("Load ") + name, [this, name]
							  {
								  if (USampleMenu* const menu = GetTypedOuter<USampleMenu>())
								  {
									  menu->LoadSave(name);
								  }
							  }}});
	}
	IUserObjectListEntry::NativeOnListItemObjectSet(item);
}

void USampleFriendsPage::Show(const ULocalUserInfo& user)
{
	UQPMultiplayerVerticalBox* const list = Cast<UQPMultiplayerVerticalBox>(GetWidgetFromName(TEXT("List")));
	if (!list)
	{
		return;
	}
	list->ClearChildren();
	for (const UOnlineFriend* const person : user.GetFriends())
	{
		USampleFriendRow* const row = CreateWidget<USampleFriendRow>(this, LoadSample<UUserWidget>(TEXT("Interface/Row_Friend")));
		row->Show(*person);
		list->AddChild(row);
	}
	list->Sort();
}

/** Example: " plays Valley, 3 h in, 2 players". Leaves out what the host does not publish. */
static FString TellSession(USessionInformation& session)
{
	UQPSessionInformationModel* const model = NewObject<UQPSessionInformationModel>();
	model->SetOnlineSessionInfo(&session);
	FString text = TEXT(" plays");
	text += model->GetSessionName().IsEmpty() ? FString() : TEXT(" ") + model->GetSessionName();
	const int32 hours = int32(model->GetLastUpdateDuration().GetTotalHours());
	text += hours > 0 ? FString::Printf(TEXT(", played for %d h"), hours) : FString();
	text += model->GetNumSessionMembers() > 1 ? FString::Printf(TEXT(", %d players"), model->GetNumSessionMembers()) : FString();
	text += model->IsCreativeModeEnabled() ? TEXT(", with changed rules") : TEXT("");
	model->SetOnlineSessionInfo(nullptr);
	return text;
}

void USampleFriendRow::Show(const UOnlineFriend& person)
{
	USessionInformation* const session = person.GetGameSession();
	mTitle = person.GetNickname();
	mIsOnline = mIsPlayingQuellmoor = session != nullptr;
	ShowText(*this, TEXT("Text"), mTitle + (session ? TellSession(*session) : FString(TEXT(" is not playing"))));
	if (session)
	{
		SetButtons(*this, {{TEXT("Join ") + mTitle, [this, address = session->GetHostAddress()]
							  {
								  if (USampleMenu* const menu = GetTypedOuter<USampleMenu>())
								  {
									  menu->JoinGame(address);
								  }
							  }}});
	}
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
