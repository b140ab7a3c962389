#include "Blueprints/QPBlueprintDescriptor.h"

#include "Blueprints/BlueprintHeader.h"
#include "Blueprints/BlueprintRecord.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Engine/Texture2D.h"
#include "Interface/QPIconDatabaseSubsystem.h"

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

// The icon ID is looked up in each call, because a client may receive the icons later than the blueprints.

int32 UQPBlueprintDescriptor::GetIconID() const
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(this);
	return icons ? icons->ResolvePersistentGlobalIconId(mIcon) : INDEX_NONE;
}

UTexture2D* UQPBlueprintDescriptor::Internal_GetSmallIcon() const
{
	const AQPIconDatabaseSubsystem* const icons = AQPIconDatabaseSubsystem::Get(this);
	return icons ? Cast<UTexture2D>(icons->GetIconTextureFromIconID(GetIconID())) : nullptr;
}
