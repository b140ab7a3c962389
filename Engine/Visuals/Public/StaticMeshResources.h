#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "StaticMeshResources.generated.h"

/** Part of a mesh whose triangles all have the same material. */
USTRUCT()
struct FStaticMeshSection
{
	GENERATED_BODY()

	UPROPERTY()
	int32 MaterialIndex = 0;
};

USTRUCT()
struct FPositionVertexBuffer
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FVector3f> Positions;
};

/** Index buffer of a mesh. Each triangle consists of three vertex indices. */
USTRUCT()
struct FRawStaticIndexBuffer
{
	GENERATED_BODY()

	uint32 GetIndex(uint32 at) const { return Indices[at]; }
	void GetCopy(TArray<uint32>& outIndices) const { outIndices = Indices; }

	UPROPERTY()
	TArray<uint32> Indices;
};

USTRUCT()
struct FStaticMeshVertexBuffers
{
	GENERATED_BODY()

	UPROPERTY()
	FPositionVertexBuffer PositionVertexBuffer;
};

/** Triangles of a mesh in one level of detail. */
USTRUCT()
struct FStaticMeshLODResources
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FStaticMeshSection> Sections;
	UPROPERTY()
	FStaticMeshVertexBuffers VertexBuffers;
	UPROPERTY()
	FRawStaticIndexBuffer IndexBuffer;
};

/** Triangles of a mesh in all levels of detail. The most detailed level comes first. */
USTRUCT()
struct FStaticMeshRenderData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FStaticMeshLODResources> LODResources;
};
