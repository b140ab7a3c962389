#include "Customization/QPSwatchGroup.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPGameState.h"
#include "VarnholtLog.h"

UQPSwatchGroup::UQPSwatchGroup() : mGroupName(NSLOCTEXT("Swatch Groups", "UQPSwatchGroup", "This should never be seen!")) {}

UQPSwatchGroup::UQPSwatchGroup(const TCHAR* nameKey) : mGroupName(FText::FromStringTable(TEXT("Customization_Data"), nameKey)) {}

FText UQPSwatchGroup::GetGroupName(TSubclassOf<UQPSwatchGroup> inClass)
{
	if (const UQPSwatchGroup* const group = inClass.GetDefaultObject())
	{
		return group->mGroupName;
	}
	UE_LOG(LogGame, Warning, TEXT("QPSwatchGroup::GetGroupName: class was null"));
	return FText::FromString(TEXT("N/A"));
}

TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> UQPSwatchGroup::GetDefaultSwatch(
	const UWorld* world, TSubclassOf<UQPSwatchGroup> inClass, TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> own)
{
	const AQPGameState* const gameState = AQPGameState::Find(world);
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> ofGroup =
		inClass && gameState ? gameState->GetCurrentSwatchForSwatchGroup(inClass) : nullptr;
	if (ofGroup || own)
	{
		return ofGroup ? ofGroup : own;
	}
	const AQPBuildableSubsystem* const subsystem = AQPBuildableSubsystem::Get(world);
	const TSubclassOf<UQPFactoryCustomizationCollection> swatches =
		subsystem ? subsystem->GetCollectionForCustomizationClass(UQPFactoryCustomizationDescriptor_Swatch::StaticClass())
				  : nullptr;
	return swatches ? swatches.GetDefaultObject()->GetDefaultCustomization().Get() : nullptr;
}
