#pragma once

#include "UObject/ObjectGlobals.h"

/** A class of the sample game's content, by folder and file: "Items", "Desc_IronPlate". */
template <typename T = UObject>
UClass* LoadSample(const TCHAR* folder, const TCHAR* name)
{
	return LoadClass<T>(nullptr, *FString::Printf(TEXT("/Game/%s/%s.%s_C"), folder, name, name));
}

/** The same by "Items/Desc_IronPlate". */
template <typename T = UObject>
UClass* LoadSample(const TCHAR* path)
{
	FString folder, name;
	FString(path).Split(TEXT("/"), &folder, &name);
	return LoadSample<T>(*folder, *name);
}
