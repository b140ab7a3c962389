#include "Online/QPSessionCreationSummaryModel.h"

#include "Blueprint/UserWidget.h"
#include "Online/QPNetlaceSettings.h"
#include "UObject/ObjectGlobals.h"

void UQPSessionCreationSummaryModel::PostInitProperties()
{
	Super::PostInitProperties();
	if (!HasAnyFlags(RF_ClassDefaultObject))
	{
		CreateModelFields();
	}
}

void UQPSessionCreationSummaryModel::CreateModelFields()
{
	TArray<FSessionValidationInfoRowDescriptor*> rows;
	if (const UDataTable* const table = UQPNetlaceSettings::Get()->GetSessionValidationRowDescTable())
	{
		table->GetAllRows(TEXT("session summary"), rows);
	}
	for (const FSessionValidationInfoRowDescriptor* const row : rows)
	{
		UQPGenericListItemDescriptor* const entry = NewObject<UQPGenericListItemDescriptor>(this);
		entry->mWidgetClass = TSubclassOf<UUserWidget>(row->WidgetClass.LoadSynchronous()).Get();
		UClass* const modelClass = row->ModelClass.LoadSynchronous();
		if (modelClass && modelClass->IsChildOf(UQPSessionCreationSummaryItemModel::StaticClass()))
		{
			UQPSessionCreationSummaryItemModel* const model = NewObject<UQPSessionCreationSummaryItemModel>(this, modelClass);
			model->SetSessionCreationSettings(mSessionCreationSettings);
			entry->mObject = model;
		}
		mListEntries.Add(entry);
	}
	if (!mListEntries.IsEmpty())
	{
		UE_MVVM_BROADCAST_FIELD_VALUE_CHANGED(mListEntries);
	}
}

void UQPSessionCreationSummaryModel::SetSessionCreationSettings(const FCommonSessionCreationSettings& settings)
{
	if (mSessionCreationSettings == settings)
	{
		return;
	}
	UE_MVVM_SET_PROPERTY_VALUE(mSessionCreationSettings, settings);
	for (const UQPGenericListItemDescriptor* const entry : mListEntries)
	{
		if (UQPSessionCreationSummaryItemModel* const model = Cast<UQPSessionCreationSummaryItemModel>(entry->mObject.Get()))
		{
			model->SetSessionCreationSettings(settings);
		}
	}
}
