#include "Blueprints/QPBlueprintDescriptor.h"

#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/BlueprintRecord.h"
#include "Blueprints/QPBlueprintSubsystem.h"

void UQPBlueprintDescriptor::InitializeData(const FBlueprintRecord& record)
{
	mDisplayName = FText::FromString(record.BlueprintName);
	mDescription = FText::FromString(record.BlueprintDescription.Left(FBlueprintRecord::MaxDescriptionLength));
	mIcon = record.IconID;
	mColor = record.Color;
}

void UQPBlueprintDescriptor::InitializeHeaderInfo(const FBlueprintHeader& header)
{
	mDimensions = header.Dimensions;
	mCost.Reset();
	for (const FBlueprintItemAmount& amount : header.Cost)
	{
		mCost.Emplace(amount.ItemClass, amount.Amount);
	}
}

void UQPBlueprintDescriptor::UpdateData(const FBlueprintRecord& record)
{
	const FText name = mDisplayName;
	InitializeData(record);
	mDisplayName = name;
	if (AQPBlueprintSubsystem* const blueprints = Cast<AQPBlueprintSubsystem>(GetOuter()))
	{
		blueprints->NotifyBlueprintDescriptorUpdated(this);
	}
}

FBlueprintRecord UQPBlueprintDescriptor::GetDescriptorAsRecord() const
{
	FBlueprintRecord record;
	record.BlueprintName = mDisplayName.ToString();
	record.BlueprintDescription = mDescription.ToString();
	record.IconID = mIcon;
	record.Color = mColor;
	return record;
}
