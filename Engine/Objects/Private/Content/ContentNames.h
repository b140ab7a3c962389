#pragma once

#include "UObject/SoftObjectPath.h"

/** Names as people write them in content: "QPItemDescriptor", "Desc_IronPlate", or a whole path. */
struct FContentNames
{
	/**
	 * The path that a text stands for. A name without a "/" is a native class, else the one asset of that name in all content; a
	 * content class may lack its "_C". Says in `problem` why there is no such path; a whole path is taken as it is.
	 */
	static FSoftObjectPath Resolve(const FString& text, bool wantsClass, FString& problem);

	/** By its name without a package, or null. */
	static UClass* FindNativeClass(FName name);
};
