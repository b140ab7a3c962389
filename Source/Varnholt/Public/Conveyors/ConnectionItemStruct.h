#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "ConnectionItemStruct.generated.h"

class UQPFactoryConnectionComponent;

/** An item and the connection through which it passes. For scripts that move items themselves. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FConnectionItemStruct
{
	GENERATED_BODY()

	FConnectionItemStruct() = default;
	FConnectionItemStruct(UQPFactoryConnectionComponent* connection, const FInventoryItem& item, float offset, int32 index)
		: Connection(connection), Item(item), Index(index), Offset(offset)
	{
	}

	UPROPERTY(BlueprintReadWrite)
	TObjectPtr<UQPFactoryConnectionComponent> Connection;
	UPROPERTY(BlueprintReadWrite)
	FInventoryItem Item;
	int32 Index = 0;
	float Offset = 0.f;
	bool IsHandled = false;
};
