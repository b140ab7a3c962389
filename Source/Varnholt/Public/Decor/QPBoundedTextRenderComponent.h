#pragma once

#include "Components/TextRenderComponent.h"
#include "PrimitiveSceneProxy.h"
#include "QPBoundedTextRenderComponent.generated.h"

class UBoxComponent;

/** Text in the world that is clipped at the edges of a box. Letters at an edge are cut off, not squeezed. */
UCLASS()
class VARNHOLT_API UQPBoundedTextRenderComponent : public UTextRenderComponent
{
	GENERATED_BODY()
public:
	/** Takes effect when the text is rendered again. */
	UFUNCTION(BlueprintCallable)
	void AssignBoundingBox(UBoxComponent* boundingBox) { mBoundingBox = boundingBox; }
	UBoxComponent* GetBoundingBox() const { return mBoundingBox; }

	FPrimitiveSceneProxy* CreateSceneProxy() override;

private:
	UPROPERTY(Transient)
	TObjectPtr<UBoxComponent> mBoundingBox;
};

/** Builds and draws the triangles of the text: two for each letter, in one buffer. */
class VARNHOLT_API FBoundedTextRenderSceneProxy final : public FPrimitiveSceneProxy
{
public:
	struct FVertex
	{
		FVector3f Position;
		float U = 0.f;
		float V = 0.f;
		FColor Color;
	};

	explicit FBoundedTextRenderSceneProxy(const UQPBoundedTextRenderComponent* component);

	const TArray<FVertex>& GetVertices() const { return Vertices; }
	const TArray<uint16>& GetIndices() const { return Indices; }

	void CreateRenderThreadResources() override;
	void DestroyRenderThreadResources() override;
	void DrawStaticElements(TArray<FMeshBatch>& outBatches) const override;
	void GetDynamicMeshElements(const FSceneView* view, TArray<FMeshBatch>& outBatches) const override;

private:
	/** Consecutive letters that are on the same texture page of the font. */
	struct FBatch
	{
		int32 FirstIndex = 0;
		int32 NumIndices = 0;
		int32 FirstVertex = 0;
		int32 NumVertices = 0;
	};
	/** Quad of one letter: its position in the plane of the text, and its texture coordinates. */
	struct FGlyph
	{
		float Left, Top, Right, Bottom;
		float U, V, USize, VSize;
	};

	/** Null if the font does not contain the character. */
	const struct FFontCharacter* FindCharacter(TCHAR character) const;
	/** Returns the space before the character at index `next`. 0 at the end of the line. */
	float GetGapBefore(int32 next, int32 lineEnd) const;
	FVector2f MeasureLine(int32 begin, int32 end) const;
	void BuildText();
	void Clip(FGlyph& glyph) const;
	void AddGlyph(const FGlyph& glyph);
	void CloseBatch();

	FString Text;
	const UFont* Font;
	const UMaterialInterface* Material;
	FColor Color;
	float XScale;
	float YScale;
	float HorizontalSpacing;
	float VerticalSpacing;
	EHorizTextAligment Alignment;
	bool IsAlwaysText;
	FVector HalfBox = FVector::ZeroVector;
	/** Offsets of the text from the center of its box, on the Y and Z axes. */
	float OffsetY = 0.f;
	float OffsetZ = 0.f;

	TArray<FVertex> Vertices;
	TArray<uint16> Indices;
	TArray<FBatch> Batches;
};
