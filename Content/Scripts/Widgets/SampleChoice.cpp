#include "SampleChoice.h"

#include "Decor/Signs/QPSignTypeDescriptor.h"
#include "Interface/QPIconDatabaseSubsystem.h"
#include "Templates/Utility.h"

void USampleChoice::Offer(const TArray<FString>& options, TFunction<void(int32)> choose)
{
	const TGuardValue<bool> showing(bIsShowing, true);
	Choose = MoveTemp(choose);
	ClearOptions();
	for (const FString& option : options)
	{
		AddOption(option);
	}
	OnSelectionChanged.AddUniqueDynamic(this, &USampleChoice::HearChoice);
}

void USampleChoice::Show(int32 chosen)
{
	if (IsOpen() || chosen == GetSelectedIndex())
	{
		return;
	}
	const TGuardValue<bool> showing(bIsShowing, true);
	chosen == INDEX_NONE ? ClearSelection() : SetSelectedIndex(chosen);
}

void USampleChoice::OfferIcons(const TCHAR* element, bool canBeNone, TFunction<void(int32)> choose)
{
	Icons.Reset();
	TArray<FString> names;
	if (canBeNone)
	{
		Icons.Add(0);
		names.Add(TEXT("None"));
	}
	const AQPIconDatabaseSubsystem* const database = AQPIconDatabaseSubsystem::Get(GetWorld());
	for (const FIconData& icon : database ? database->GetAllIconData() : TArray<FIconData>())
	{
		if (UQPSignTypeDescriptor::IsIconOffered(element, icon))
		{
			Icons.Add(icon.ID);
			names.Add(UQPIconLibrary::GetIconNameFromIconData(icon).ToString());
		}
	}
	Offer(names, [this, choose = MoveTemp(choose)](int32 index) { choose(Icons[index]); });
}

void USampleChoice::HearChoice(FString, ESelectInfo::Type)
{
	const int32 chosen = GetSelectedIndex();
	if (!bIsShowing && chosen != INDEX_NONE)
	{
		// Copies the function, because it may make the window replace this widget.
		const TFunction<void(int32)> choose = Choose;
		choose(chosen);
	}
}
