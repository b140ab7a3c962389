#include "Customization/QPPlayerLook.h"

#include "Components/PrimitiveComponent.h"
#include "Customization/QPPlayerCustomizationDesc.h"
#include "Equipment/QPEquipment.h"
#include "GameFramework/Actor.h"

void QPPlayerLook::SetColors(AActor& actor, const FLinearColor& primary, const FLinearColor& secondary)
{
	actor.ForEachComponent<UPrimitiveComponent>(false,
		[&](UPrimitiveComponent* component)
		{
			component->SetCustomPrimitiveDataVector3(0, FVector(primary.R, primary.G, primary.B));
			component->SetCustomPrimitiveDataVector3(3, FVector(secondary.R, secondary.G, secondary.B));
		});
}

TArray<UMaterialInterface*> QPPlayerLook::FindSkin(const TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>>& skins,
	TSubclassOf<AQPEquipment> equipment, bool isFirstPerson, TArray<FName>& out_meshNames)
{
	using FSkin = UQPPlayerEquipmentSkinCustomizationDesc;
	const TSubclassOf<FSkin>* const skin = skins.FindByPredicate(
		[equipment](TSubclassOf<FSkin> candidate) { return FSkin::IsSkinSupportedForEquipment(candidate, equipment); });
	return skin ? FSkin::GetSkinMaterial(*skin, isFirstPerson, out_meshNames) : TArray<UMaterialInterface*>();
}
