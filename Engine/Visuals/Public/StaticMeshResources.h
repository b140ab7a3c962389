#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "StaticMeshResources.generated.h"

/** Triangles with the same material slot. */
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

/** Triangles of a mesh, with three vertex indices each. */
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

/** A level of detail. The first level is the most detailed one. */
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

/** Triangles of a mesh. */
USTRUCT()
struct FStaticMeshRenderData
{
	GENERATED_BODY()

	UPROPERTY()
	TArray<FStaticMeshLODResources> LODResources;
};
