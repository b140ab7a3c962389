#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "IUserObjectListEntry.generated.h"

UINTERFACE(Blueprintable)
class ENGINE_API UUserObjectListEntry : public UInterface
{
	GENERATED_BODY()
};

/** A user widget that shows an item of a list view. */
class ENGINE_API IUserObjectListEntry
{
	GENERATED_BODY()

public:
	/** Called when the widget has to show another item. The base function raises the script event. */
	virtual void NativeOnListItemObjectSet(UObject* item);

protected:
	UFUNCTION(BlueprintImplementableEvent)
	void OnListItemObjectSet(UObject* ListItemObject);
};
