#pragma once

#include "Math/Box.h"
#include "UObject/Interface.h"
#include "NavRelevantInterface.generated.h"

struct FNavigationRelevantData;

UINTERFACE()
class ENGINE_API UNavRelevantInterface : public UInterface
{
	GENERATED_BODY()
};

/** An object that affects where agents can move. */
class ENGINE_API INavRelevantInterface
{
	GENERATED_BODY()

public:
	virtual bool IsNavigationRelevant() const { return true; }
	virtual FBox GetNavigationBounds() const { return FBox(); }
	virtual void GetNavigationData(FNavigationRelevantData& data) const {}
};
