#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "StaticMeshResources.generated.h"

/** Triangles that share a material slot. */
USTRUCT()
struct FStaticMeshSection
{
	GENERATED_BODY()

	UPROPERTY()
	int32 MaterialIndex = 0;
};

/** The corners of a mesh's triangles. */
USTRUCT()
struct FPositionVertexBuffer
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FVector3f> Positions;
};

/** The triangles themselves: three places in the vertex buffer each. */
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

/** One level of detail, the finest first. */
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

/** What a renderer holds of a mesh. */
USTRUCT()
struct FStaticMeshRenderData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FStaticMeshLODResources> LODResources;
};
