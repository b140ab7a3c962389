#pragma once

#include "Blueprint/UserWidget.h"
#include "QPPoleConnectionsWidget.generated.h"

class UQPCircuitConnectionComponent;

/** Shown above a pole while the player holds a wire: the number of wires that the pole can still take. */
UCLASS()
class VARNHOLT_API UQPPoleConnectionsWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void SetConnection(UQPCircuitConnectionComponent* connection) { mConnection = connection; }

protected:
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UQPCircuitConnectionComponent> mConnection;
};
