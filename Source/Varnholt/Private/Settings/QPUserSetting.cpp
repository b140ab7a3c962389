#include "Settings/QPUserSetting.h"

#include "Misc/App.h"
#include "Settings/QPOptionInterface.h"
#include "Settings/QPUserSettingApplyType.h"
#include "Templates/Casts.h"

FVariant UQPUserSetting_CheckBox::GetDefaultValue() const
{
	const bool* const ofPlatform = PlatformDefaultCheckBoxValues.Find(FProcessFacts::Get().PlatformName);
	return FVariant(ofPlatform ? *ofPlatform : DefaultCheckBoxValue);
}

FVariant UQPUserSetting_Slider::GetDefaultValue() const
{
	const double span = double(MaxDisplayValue) - MinDisplayValue;
	const double fraction = FMath::Abs(span) > 1e-8 ? (double(DefaultSliderValue) - MinDisplayValue) / span
													: double(DefaultSliderValue >= MaxDisplayValue);
	return FVariant(float(MinValue + FMath::Clamp(fraction, 0.0, 1.0) * (double(MaxValue) - MinValue)));
}

UQPUserSetting::UQPUserSetting() : ApplyType(UQPUserSettingApplyType::StaticClass()) {}

IQPOptionInterface* UQPUserSetting::GetPrimaryOptionInterface(UWorld* world) const
{
	const IQPOptionInterface* const manager = Cast<IQPOptionInterface>(ManagerTypeAvailability.GetDefaultObject());
	return manager ? manager->GetPrimaryOptionInterface(world) : nullptr;
}
