#pragma once

#include "UObject/SoftObjectPath.h"

/** Names as people write them in content: "QPItemDescriptor", "Desc_IronPlate", or a whole path. */
struct FContentNames
{
	/**
	 * The path that a text stands for. A name without a "/" is the one thing of that name in all content, else a native class; a
	 * content class may lack its "_C". Says in `problem` why there is no such path. Whole paths are not looked up.
	 */
	static FSoftObjectPath Resolve(const FString& text, bool wantsClass, FString& problem);

	/** Why a name or path, as people wrote it, leads to nothing of that kind. */
	static FString ExplainMissing(const FString& text, bool wantsClass);

	/** By its name without a package, or null. */
	static UClass* FindNativeClass(FName name);
};
