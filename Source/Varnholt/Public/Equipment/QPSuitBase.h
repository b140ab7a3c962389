#pragma once

#include "Equipment/MaterialAndSlotName.h"
#include "Equipment/QPEquipment.h"
#include "QPSuitBase.generated.h"

/** Clothes its wearer: parts of the body have other materials meanwhile. */
UCLASS()
class VARNHOLT_API AQPSuitBase : public AQPEquipment
{
	GENERATED_BODY()
public:
	AQPSuitBase() { mEquipmentSlot = EEquipmentSlot::ES_BACK; }

protected:
	void WasEquipped_Implementation() override;
	void WasUnEquipped_Implementation() override;

private:
	void SetMaterials(const TArray<FMaterialAndSlotName>& materials) const;

	UPROPERTY(EditDefaultsOnly)
	TArray<FMaterialAndSlotName> mSuitMeshMaterials;
	/** Of the wearer's own. */
	UPROPERTY(Transient)
	TArray<FMaterialAndSlotName> mSwappedOutMeshMaterials;
};
