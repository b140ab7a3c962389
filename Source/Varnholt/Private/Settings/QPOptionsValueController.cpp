#include "Settings/QPOptionsValueController.h"

#include "Settings/QPDynamicOptionsRow.h"
#include "Settings/QPUserSetting.h"

void UQPOptionsValueController::InitValueController(
	UQPUserSetting* userSetting, UQPDynamicOptionsRow* parentRow, IQPOptionInterface* optionInterface)
{
	mUserSetting = userSetting;
	mParentOptionRow = parentRow;
	mOptionInterface = optionInterface;
	mIsDynamicOption = true;
	OnInitValueController();
}

void UQPOptionsValueController::InitValueController(
	const FOptionRowData& rowData, UQPDynamicOptionsRow* parentRow, IQPOptionInterface* optionInterface)
{
	mOptionRowData = rowData;
	mParentOptionRow = parentRow;
	mOptionInterface = optionInterface;
	mIsDynamicOption = true;
	OnInitValueController();
}

void UQPOptionsValueController::NativeConstruct()
{
	Super::NativeConstruct();
	OnOptionValueUpdated();
}

const FString& UQPOptionsValueController::GetSettingIndentifier() const
{
	return mUserSetting ? mUserSetting->StrId : mOptionRowData.ConsoleVariable;
}

FOptionRowData UQPOptionsValueController::GetOptionRowData() const
{
	return mUserSetting ? mUserSetting->ToOptionRowData() : mOptionRowData;
}

EOptionType UQPOptionsValueController::GetOptionType() const
{
	if (mUserSetting)
	{
		return mUserSetting->ValueSelector ? mUserSetting->ValueSelector->GetOptionType() : EOptionType::OT_Custom;
	}
	return mOptionRowData.OptionType;
}

bool UQPOptionsValueController::GetBoolOptionValue() const
{
	return mOptionInterface && mOptionInterface->GetBoolUIDisplayValue(GetSettingIndentifier());
}

bool UQPOptionsValueController::IsPendingApply_Implementation() const
{
	return mOptionInterface && mOptionInterface->HasPendingApplyOptionValue(GetSettingIndentifier());
}

bool UQPOptionsValueController::IsPendingRestart_Implementation() const
{
	return mOptionInterface && mOptionInterface->HasAnyPendingRestartOptionValue(GetSettingIndentifier());
}

// Options with a list of possible values

static const UQPUserSetting_IntSelector* GetList(const UQPUserSetting* userSetting)
{
	return userSetting ? Cast<UQPUserSetting_IntSelector>(userSetting->ValueSelector) : nullptr;
}

bool UQPOptionsValueController::GetBlockLastIndexFromManualSelection() const
{
	const UQPUserSetting_IntSelector* const list = GetList(mUserSetting);
	return list ? list->BlockLastIndexFromManualSelection : mOptionRowData.BlockLastIndexFromManualSelection;
}

TArray<FIntegerSelection> UQPOptionsValueController::GetIntegerSelectionValues() const
{
	return GetOptionRowData().IntegerSelectionValues;
}

template <typename Selection>
static bool CanSelect(const TArray<Selection>& selection, int32 index, bool isLastBlocked)
{
	return selection.IsValidIndex(index) && !(isLastBlocked && selection.Last().Value == index);
}

bool UQPOptionsValueController::CanSelectIndex(int32 index) const
{
	return GetOptionType() == EOptionType::OT_FloatSelection
			   ? CanSelect(mOptionRowData.FloatSelectionValues, index, mOptionRowData.BlockLastIndexFromManualSelection)
			   : CanSelect(GetIntegerSelectionValues(), index, GetBlockLastIndexFromManualSelection());
}

bool UQPOptionsValueController::ChangeSelection(const FText& currentSelection, bool increase)
{
	const auto findNext = [&](const auto& selection)
	{
		const int32 index =
			selection.IndexOfByPredicate([&](const auto& candidate) { return candidate.Name.EqualTo(currentSelection); });
		const int32 next = index + (increase ? 1 : -1);
		return index != INDEX_NONE && CanSelectIndex(next) ? next : INDEX_NONE;
	};
	int32 next = INDEX_NONE;
	if (!mOptionInterface)
	{
		return false;
	}
	if (GetOptionType() == EOptionType::OT_FloatSelection)
	{
		next = findNext(mOptionRowData.FloatSelectionValues);
		if (next != INDEX_NONE)
		{
			mOptionInterface->SetFloatOptionValue(GetSettingIndentifier(), mOptionRowData.FloatSelectionValues[next].Value);
		}
	}
	else
	{
		const TArray<FIntegerSelection> selection = GetIntegerSelectionValues();
		next = findNext(selection);
		if (next != INDEX_NONE)
		{
			mOptionInterface->SetIntOptionValue(GetSettingIndentifier(), selection[next].Value);
		}
	}
	return next != INDEX_NONE;
}

FText UQPOptionsValueController::GetCurrentSelectionText() const
{
	const auto findName = [](const auto& selection, auto value)
	{
		const auto* const found = selection.FindByPredicate([value](const auto& candidate) { return candidate.Value == value; });
		return found ? found->Name : FText();
	};
	if (!mOptionInterface)
	{
		return FText();
	}
	return GetOptionType() == EOptionType::OT_FloatSelection
			   ? findName(mOptionRowData.FloatSelectionValues, mOptionInterface->GetFloatUIDisplayValue(GetSettingIndentifier()))
			   : findName(GetIntegerSelectionValues(), mOptionInterface->GetIntUIDisplayValue(GetSettingIndentifier()));
}

bool UQPOptionsValueController::IsOptionEditable() const
{
	if (!mUserSetting || !mOptionInterface)
	{
		return true;
	}
	const FString& id = GetSettingIndentifier();
	if (!mOptionInterface->IsOptionEditable(id))
	{
		return false;
	}
	if (mUserSetting->HasEditabilityDisqualifier(ESettingEditabilityDisqualifier::USED_NonReversible))
	{
		return mOptionInterface->IsDefaultValueApplied(id);
	}
	const UQPUserSetting_IntSelector* const list = GetList(mUserSetting);
	const bool isLockedByLast = list && list->BlockLastIndexFromManualSelection && list->LockLastIndexWhenSelected &&
								!list->IntegerSelectionValues.IsEmpty();
	return !isLockedByLast || mOptionInterface->GetIntUIDisplayValue(id) != list->IntegerSelectionValues.Last().Value;
}
