#pragma once

#include "Net/Serialization/FastArraySerializer.h"
#include "CustomFastArraySerializer.generated.h"

// The engine's fast array types, under the names that other modules use

USTRUCT()
struct VARNHOLT_API FCustomFastArraySerializerItem : public FFastArraySerializerItem
{
	GENERATED_BODY()
};

USTRUCT()
struct VARNHOLT_API FCustomFastArraySerializer : public FFastArraySerializer
{
	GENERATED_BODY()
};
