#include "SampleSaveRow.h"

#include "Interface/QPGenericListModel.h"
#include "SampleListWindow.h"
#include "SampleMenu.h"
#include "SampleWidgets.h"
#include "Saving/SaveHeader.h"

FString TellPlayTime(const FSaveHeader& save)
{
	const FTimespan played = FTimespan::FromSeconds(save.PlayDurationSeconds);
	return FString::Printf(TEXT("%d:%02d h played"), int32(played.GetTotalHours()), played.GetMinutes());
}

FString TellSave(const FSaveHeader& save)
{
	const FDateTime time = save.SaveDateTime + (FDateTime::Now() - FDateTime::UtcNow());
	const bool isNamedAfterGame = save.SessionName.IsEmpty() || save.SaveName.StartsWith(save.SessionName);
	return TEXT("saved ") + time.ToString(TEXT("%Y-%m-%d %H:%M, ")) + TellPlayTime(save) +
		   (isNamedAfterGame ? FString() : FString::Printf(TEXT(", of the game \"%s\""), *save.SessionName));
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
