#pragma once

#include "UObject/ObjectMacros.h"
#include "MaterialDomain.generated.h"

/** Kind of object on which a material is used, such as a surface or a decal. */
UENUM()
enum EMaterialDomain : int
{
	MD_Surface,
	MD_DeferredDecal,
	MD_LightFunction,
	MD_Volume,
	MD_PostProcess,
	MD_UI,
	MD_RuntimeVirtualTexture,
	MD_MAX
};
