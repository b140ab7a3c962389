#pragma once

#include "Blueprint/UserWidget.h"
#include "QPPoleConnectionsWidget.generated.h"

class UQPCircuitConnectionComponent;

/** Shows over a pole how many wires still fit, to a player who holds one. */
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
