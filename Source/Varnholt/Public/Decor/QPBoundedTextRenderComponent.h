#pragma once

#include "Components/TextRenderComponent.h"
#include "PrimitiveSceneProxy.h"
#include "QPBoundedTextRenderComponent.generated.h"

class UBoxComponent;

/** A text in the world that ends where its box does, whatever players have written. Letters on the edge are cut, not squeezed. */
UCLASS()
class VARNHOLT_API UQPBoundedTextRenderComponent : public UTextRenderComponent
{
	GENERATED_BODY()
public:
	/** Takes effect the next time that the text is drawn anew. */
	UFUNCTION(BlueprintCallable)
	void AssignBoundingBox(UBoxComponent* boundingBox) { mBoundingBox = boundingBox; }
	UBoxComponent* GetBoundingBox() const { return mBoundingBox; }

	FPrimitiveSceneProxy* CreateSceneProxy() override;

private:
	UPROPERTY(Transient)
	TObjectPtr<UBoxComponent> mBoundingBox;
};

/** Its triangles: two for each letter, in one buffer. */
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
	/** Letters in a row that lie on the same page of the font. */
	struct FBatch
	{
		int32 FirstIndex = 0;
		int32 NumIndices = 0;
		int32 FirstVertex = 0;
		int32 NumVertices = 0;
	};
	/** What is drawn of a letter: in the plane of the text, and on its page. */
	struct FGlyph
	{
		float Left, Top, Right, Bottom;
		float U, V, USize, VSize;
	};

	/** Null for a character that the font does not have. */
	const struct FFontCharacter* FindCharacter(TCHAR character) const;
	/** From the end of that character to the beginning of the next. */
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
	/** Of the text in its box. */
	float OffsetY = 0.f;
	float OffsetZ = 0.f;

	TArray<FVertex> Vertices;
	TArray<uint16> Indices;
	TArray<FBatch> Batches;
};
