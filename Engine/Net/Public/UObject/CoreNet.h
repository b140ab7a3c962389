#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "CoreNet.generated.h"

/** Turns references to objects into what the other machine understands, and back. */
UCLASS(Abstract, Transient)
class ENGINE_API UPackageMap : public UObject
{
	GENERATED_BODY()

public:
	/** What cannot be resolved reads null, and the stream stays in step. */
	virtual bool SerializeObject(FArchive& archive, UClass* type, UObject*& object) { return false; }
};
