#pragma once

#include "Equipment/MaterialAndSlotName.h"
#include "Equipment/QPEquipment.h"
#include "QPSuitBase.generated.h"

/** Changes the materials of the wearer's body while it is equipped. */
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
	/** Materials of the wearer's body that the suit has replaced. */
	UPROPERTY(Transient)
	TArray<FMaterialAndSlotName> mSwappedOutMeshMaterials;
};
