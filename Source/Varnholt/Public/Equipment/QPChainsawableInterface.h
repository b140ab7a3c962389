#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "UObject/Interface.h"
#include "QPChainsawableInterface.generated.h"

class UStaticMeshComponent;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPChainsawableInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor that a chainsaw can cut down. */
class VARNHOLT_API IQPChainsawableInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	bool IsChainsawable() const;
	virtual bool IsChainsawable_Implementation() const { return false; }
	/** Mesh that gets an outline while a player aims at the actor. */
	UFUNCTION(BlueprintNativeEvent)
	UStaticMeshComponent* GetMeshComponent() const;
	virtual UStaticMeshComponent* GetMeshComponent_Implementation() const { return nullptr; }
	/** Returns the items that a player gets for cutting down the actor. */
	UFUNCTION(BlueprintNativeEvent)
	FInventoryStack GetActorChainsawReturn() const;
	virtual FInventoryStack GetActorChainsawReturn_Implementation() const { return FInventoryStack(); }
};
