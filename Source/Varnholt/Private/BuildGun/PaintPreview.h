#pragma once

#include "Templates/SubclassOf.h"

class AActor;
class AQPBuildable;
class UMaterialInterface;
class UQPRecipe;
enum class EOutlineColor : uint8;

/**
 * Spawns a preview that shows a building with another recipe or skin. It consists of slightly enlarged copies of the meshes, which enclose
 * the building.
 *
 * @param owner             owner of the preview. The caller destroys the preview.
 * @param outlineMaterial   material of the outline, or null for the materials of the meshes
 * @return null, with an error in the log, if the recipe makes no building
 */
AActor* SpawnPaintPreview(AActor& owner, AQPBuildable& building, TSubclassOf<UQPRecipe> recipe, EOutlineColor outline,
	UMaterialInterface* outlineMaterial);
