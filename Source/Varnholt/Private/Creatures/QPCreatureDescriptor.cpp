#include "Creatures/QPCreatureDescriptor.h"

#include "Settings/QPGameUserSettings.h"

static bool IsArachnophobiaMode()
{
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	return settings && settings->GetBoolOptionValue(TEXT("QP.ArachnophobiaMode"));
}

UTexture2D* UQPCreatureDescriptor::Internal_GetSmallIcon() const
{
	return mArachnophobiaIcon && IsArachnophobiaMode() ? mArachnophobiaIcon.Get() : Super::Internal_GetSmallIcon();
}

UTexture2D* UQPCreatureDescriptor::Internal_GetBigIcon() const
{
	return mArachnophobiaIcon && IsArachnophobiaMode() ? mArachnophobiaIcon.Get() : Super::Internal_GetBigIcon();
}
