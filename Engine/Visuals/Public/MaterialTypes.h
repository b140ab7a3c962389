#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "MaterialTypes.generated.h"

/** Determines whether a parameter belongs to the whole material or to one of its layers. */
UENUM()
enum EMaterialParameterAssociation : int
{
	LayerParameter,
	BlendParameter,
	GlobalParameter
};

/** Name of a material parameter. Layers are not supported, so the name always refers to the whole material. */
USTRUCT()
struct FMaterialParameterInfo
{
	GENERATED_BODY()

	FMaterialParameterInfo() = default;
	FMaterialParameterInfo(const TCHAR* name) : Name(name) {}
	FMaterialParameterInfo(FName name, EMaterialParameterAssociation association = GlobalParameter, int32 index = INDEX_NONE)
		: Name(name), Association(association), Index(index)
	{
	}

	bool operator==(const FMaterialParameterInfo&) const = default;

	UPROPERTY()
	FName Name;
	UPROPERTY()
	TEnumAsByte<EMaterialParameterAssociation> Association = GlobalParameter;
	UPROPERTY()
	int32 Index = INDEX_NONE;
};
using FHashedMaterialParameterInfo = FMaterialParameterInfo;
