#pragma once

#include "Templates/SubclassOf.h"

class AActor;
class AQPBuildable;
class UMaterialInterface;
class UQPRecipe;
enum class EOutlineColor : uint8;

/**
 * Shows what a building would be like if it were built by another recipe, or had another skin: a copy of its meshes that encloses it.
 *
 * @param owner             goes first, or destroys it
 * @param outlineMaterial   of the outline, or null for that of the meshes
 * @return null, with an error, for a recipe that makes no building
 */
AActor* SpawnPaintPreview(AActor& owner, AQPBuildable& building, TSubclassOf<UQPRecipe> recipe, EOutlineColor outline,
	UMaterialInterface* outlineMaterial);
