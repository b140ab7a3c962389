#pragma once

#include "UObject/NameTypes.h"

/** What stands in front of a stored value. See UStruct::SerializeTaggedProperties for the layout. */
struct FPropertyTag
{
	/** The property; None ends a list. */
	FName Name;
	/** The kind of property: "ObjectProperty". */
	FName Type;
	/** What the kind leaves open: a struct's name, or what a container holds ("StructProperty:SplinePointData"). None for others. */
	FName Detail;
	/** Which element of a fixed array. */
	int32 ArrayIndex = 0;
	/** Bytes of the value. */
	int32 Size = 0;
};
