#pragma once

#include "UObject/Interface.h"
#include "Interface_CurvePanning.generated.h"

UINTERFACE()
class ENGINE_API UInterface_CurvePanning : public UInterface
{
	GENERATED_BODY()
};

/** Marks what has curves that an editor could pan. Nothing edits them here. */
class ENGINE_API IInterface_CurvePanning
{
	GENERATED_BODY()
};
