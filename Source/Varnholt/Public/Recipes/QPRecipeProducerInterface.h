#pragma once

#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPRecipeProducerInterface.generated.h"

class UQPItemDescriptor;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPRecipeProducerInterface : public UInterface
{
	GENERATED_BODY()
};

/** Implemented by everything that uses recipes, such as machines or the build gun. Called on the class's default object. */
class VARNHOLT_API IQPRecipeProducerInterface
{
	GENERATED_BODY()
public:
	/** Returns the item that represents the producer in menus. */
	UFUNCTION(BlueprintNativeEvent)
	TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor(UObject* worldContext) const;
	virtual TSubclassOf<UQPItemDescriptor> GetRecipeProducerItemDescriptor_Implementation(UObject* worldContext) const
	{
		return nullptr;
	}
};
