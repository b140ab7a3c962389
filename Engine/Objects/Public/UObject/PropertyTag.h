#pragma once

#include "UObject/NameTypes.h"

/** Header of a stored value. Serialization/TaggedProperties.cpp describes the format. */
struct FPropertyTag
{
	/** None marks the end of a list of properties. */
	FName Name;
	/** For example "ObjectProperty". */
	FName Type;
	/**
	 * Name of the struct type, or types of the elements of a container, for example "StructProperty:SplinePointData". None for other types.
	 */
	FName Detail;
	/** Index of the element in a fixed array. */
	int32 ArrayIndex = 0;
	/** In bytes. */
	int32 Size = 0;
};
