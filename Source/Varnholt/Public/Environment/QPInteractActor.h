#pragma once

#include "Common/QPUseableInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPInteractActor.generated.h"

/** An actor that players can use. Blueprints define what happens then. */
UCLASS()
class VARNHOLT_API AQPInteractActor : public AQPStaticReplicatedActor, public IQPUseableInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintImplementableEvent)
	void OnInteract(AQPCharacterPlayer* byCharacter);

	void OnUse_Implementation(AQPCharacterPlayer* byCharacter, const FUseState& state) override;
};
