#include "Settings/QPDynamicOptionsRow.h"

#include "Settings/QPOptionsValueController.h"
#include "Settings/QPUserSetting.h"
#include "VarnholtLog.h"

void UQPDynamicOptionsRow::InitOptionRow(UQPUserSetting* userSetting, IQPOptionInterface* optionInterface)
{
	mUserSetting = userSetting;
	mOptionInterface = optionInterface;
	mValueControllerWidget = CreateWidget<UQPOptionsValueController>(this, userSetting->GetValueSelectorWidgetClass());
	if (mValueControllerWidget)
	{
		mValueControllerWidget->InitValueController(userSetting, this, optionInterface);
	}
	OnOptionRowInit();
}

void UQPDynamicOptionsRow::InitOptionRow(const FOptionRowData& rowData,
	TSubclassOf<UQPOptionsValueController> valueControllerClass, IQPOptionInterface* optionInterface)
{
	mRowData = rowData;
	mOptionInterface = optionInterface;
	mValueControllerWidget = CreateWidget<UQPOptionsValueController>(this, valueControllerClass);
	if (mValueControllerWidget)
	{
		mValueControllerWidget->InitValueController(rowData, this, optionInterface);
	}
	OnOptionRowInit();
}

FOptionRowData UQPDynamicOptionsRow::GetOptionRowData() const
{
	return mUserSetting ? mUserSetting->ToOptionRowData() : mRowData;
}

void UQPDynamicOptionsRow::AddSubOption(UQPDynamicOptionsRow* subOption)
{
	mSubOptions.Add(subOption);
	OnSubOptionsUpdated();
}

TArray<UQPDynamicOptionsRow*> UQPDynamicOptionsRow::GetSubOptions() const
{
	return TArray<UQPDynamicOptionsRow*>(mSubOptions);
}

bool UQPDynamicOptionsRow::IsPendingApply() const
{
	if (!mValueControllerWidget)
	{
		UE_LOG(LogConfig, Warning, TEXT("No value controller widget found for is pending apply for option: %s"),
			*GetOptionRowData().OptionName.ToString());
		return false;
	}
	return mValueControllerWidget->IsPendingApply();
}

bool UQPDynamicOptionsRow::IsPendingRestart() const
{
	if (!mValueControllerWidget)
	{
		UE_LOG(LogConfig, Warning,
			TEXT("IsPendingRestart no value controller widget found for is pending restart for option: %s"),
			*GetOptionRowData().OptionName.ToString());
		return false;
	}
	return mValueControllerWidget->IsPendingRestart();
}

void UQPDynamicOptionsRow::OnOptionApplied()
{
	if (mValueControllerWidget)
	{
		mValueControllerWidget->OnOptionApplied();
	}
}

void UQPDynamicOptionsRow::OnOptionReverted()
{
	if (mValueControllerWidget)
	{
		mValueControllerWidget->OnOptionReverted();
	}
}
