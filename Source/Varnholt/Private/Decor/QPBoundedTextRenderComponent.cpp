#include "Decor/QPBoundedTextRenderComponent.h"

#include "Components/BoxComponent.h"
#include "Engine/Font.h"
#include "Engine/Texture2D.h"
#include "Materials/Material.h"
#include "Misc/Char.h"

FPrimitiveSceneProxy* UQPBoundedTextRenderComponent::CreateSceneProxy()
{
	return new FBoundedTextRenderSceneProxy(this);
}

static const UMaterialInterface* FindMaterial(const UMaterialInterface* material)
{
	const UMaterial* const base = material ? material->GetBaseMaterial() : nullptr;
	return base && base->MaterialDomain == MD_Surface ? material : UMaterial::GetDefaultMaterial(MD_Surface);
}

FBoundedTextRenderSceneProxy::FBoundedTextRenderSceneProxy(const UQPBoundedTextRenderComponent* component)
	: FPrimitiveSceneProxy(component)
	, Text(component->Text.ToString())
	, Font(component->Font)
	, Material(FindMaterial(component->TextMaterial))
	, Color(component->TextRenderColor)
	, XScale(component->XScale * component->WorldSize * component->InvDefaultSize)
	, YScale(component->YScale * component->WorldSize * component->InvDefaultSize)
	, HorizontalSpacing(component->HorizSpacingAdjust)
	, VerticalSpacing(component->VertSpacingAdjust)
	, Alignment(EHorizTextAligment(component->HorizontalAlignment))
	, IsAlwaysText(component->bAlwaysRenderAsText)
{
	if (const UBoxComponent* const box = component->GetBoundingBox())
	{
		HalfBox = box->GetUnscaledBoxExtent() * box->GetComponentScale();
		OffsetY = float(component->GetRelativeLocation().Y);
		OffsetZ = float(component->GetRelativeLocation().Z);
	}
}

void FBoundedTextRenderSceneProxy::CreateRenderThreadResources()
{
	if (Font && Font->FontCacheType != EFontCacheType::Runtime)
	{
		BuildText();
	}
}

void FBoundedTextRenderSceneProxy::DestroyRenderThreadResources()
{
	Vertices.Empty();
	Indices.Empty();
	Batches.Empty();
	Text.Empty();
}

// Layout of the text

const FFontCharacter* FBoundedTextRenderSceneProxy::FindCharacter(TCHAR character) const
{
	const int32 place = Font->RemapChar(character);
	const FFontCharacter* const found = Font->Characters.IsValidIndex(place) ? &Font->Characters[place] : nullptr;
	return found && Font->Textures.IsValidIndex(found->TextureIndex) && Font->Textures[found->TextureIndex] ? found : nullptr;
}

float FBoundedTextRenderSceneProxy::GetGapBefore(int32 next, int32 lineEnd) const
{
	return next < lineEnd && !FChar::IsWhitespace(Text[next]) ? (float(Font->Kerning) + HorizontalSpacing) * XScale : 0.f;
}

FVector2f FBoundedTextRenderSceneProxy::MeasureLine(int32 begin, int32 end) const
{
	float x = 0;
	FVector2f size(0, 0);
	for (int32 index = begin; index < end; ++index)
	{
		if (const FFontCharacter* const character = FindCharacter(Text[index]))
		{
			const float width = float(character->USize) * XScale;
			size.X = FMath::Max(size.X, x + width);
			size.Y = FMath::Max(size.Y, (float(character->VSize) + VerticalSpacing + float(character->VerticalOffset)) * YScale);
			x += width + GetGapBefore(index + 1, end);
		}
	}
	return size;
}

void FBoundedTextRenderSceneProxy::BuildText()
{
	static const FString Break(TEXT("<br>"));
	const auto isBreak = [this](int32 index)
	{ return Text[index] == TEXT('<') && Text.Mid(index, Break.Len()).Equals(Break, ESearchCase::CaseSensitive); };
	float y = 0;
	int32 page = INDEX_NONE;
	for (int32 begin = 0; begin < Text.Len();)
	{
		int32 end = begin;
		while (end < Text.Len() && Text[end] != TEXT('\n') && !isBreak(end))
		{
			++end;
		}
		const FVector2f size = MeasureLine(begin, end);
		float x = 0;
		switch (Alignment)
		{
		case EHTA_Left:
			break;
		case EHTA_Center:
			x = -0.5f * size.X;
			break;
		case EHTA_Right:
			x = -size.X;
			break;
		default:
			check(0);
		}
		for (int32 index = begin; index < end; ++index)
		{
			const FFontCharacter* const character = FindCharacter(Text[index]);
			if (!character)
			{
				continue;
			}
			if (Exchange(page, int32(character->TextureIndex)) != character->TextureIndex)
			{
				CloseBatch();
			}
			const UTexture2D* const texture = Font->Textures[page];
			const float width = FMath::Max(texture->GetSurfaceWidth(), 1.f);
			const float height = FMath::Max(texture->GetSurfaceHeight(), 1.f);
			const float top = y + float(character->VerticalOffset) * YScale;
			const float right = x + float(character->USize) * XScale;
			FGlyph glyph{x, top, right, top + float(character->VSize) * YScale, float(character->StartU) / width,
				float(character->StartV) / height, float(character->USize) / width, float(character->VSize) / height};
			Clip(glyph);
			AddGlyph(glyph);
			x = right + GetGapBefore(index + 1, end);
		}
		y += size.Y > 0 ? size.Y : Font->GetMaxCharHeight();
		begin = end + (end < Text.Len() && isBreak(end) ? Break.Len() : 1);
	}
	CloseBatch();
}

/** Cuts off the part of a letter and its texture that is outside the text box, along one axis. */
static void ClipAxis(float& low, float& high, float& start, float& size, double offset, double halfBox)
{
	const auto clamp = [=](float side) { return float(FMath::Clamp(side + offset, -halfBox, halfBox) - offset); };
	const float newLow = clamp(low);
	const float newHigh = clamp(high);
	if (const float length = low - high; length != 0)
	{
		start += size * (1 - FMath::Abs((newLow - high) / length));
		size *= FMath::Abs((newLow - newHigh) / length);
	}
	low = newLow;
	high = newHigh;
}

void FBoundedTextRenderSceneProxy::Clip(FGlyph& glyph) const
{
	constexpr double Nothing = 0.0001;
	if (HalfBox.GetAbsMax() > Nothing)
	{
		// OffsetY is negated, because the horizontal glyph coordinates increase toward -Y.
		ClipAxis(glyph.Left, glyph.Right, glyph.U, glyph.USize, -OffsetY, HalfBox.Y);
		ClipAxis(glyph.Top, glyph.Bottom, glyph.V, glyph.VSize, OffsetZ, HalfBox.Z);
	}
}

void FBoundedTextRenderSceneProxy::AddGlyph(const FGlyph& glyph)
{
	const int32 first = Vertices.Num();
	// The 16-bit indices cannot address more vertices. Longer texts are cut off.
	if (first + 4 > TNumericLimits<uint16>::Max() + 1)
	{
		return;
	}
	const auto add = [&](float x, float y, float u, float v) { Vertices.Add({FVector3f(0, -x, -y), u, v, Color}); };
	add(glyph.Left, glyph.Top, glyph.U, glyph.V);
	add(glyph.Right, glyph.Top, glyph.U + glyph.USize, glyph.V);
	add(glyph.Left, glyph.Bottom, glyph.U, glyph.V + glyph.VSize);
	add(glyph.Right, glyph.Bottom, glyph.U + glyph.USize, glyph.V + glyph.VSize);
	for (const int32 corner : {0, 3, 1, 0, 2, 3})
	{
		Indices.Add(uint16(first + corner));
	}
}

void FBoundedTextRenderSceneProxy::CloseBatch()
{
	const FBatch last = Batches.IsEmpty() ? FBatch() : Batches.Last();
	FBatch batch;
	batch.FirstIndex = last.FirstIndex + last.NumIndices;
	batch.NumIndices = Indices.Num() - batch.FirstIndex;
	batch.FirstVertex = last.FirstVertex + last.NumVertices;
	batch.NumVertices = Vertices.Num() - batch.FirstVertex;
	if (batch.NumVertices > 0)
	{
		Batches.Add(batch);
	}
}

// Drawing

void FBoundedTextRenderSceneProxy::DrawStaticElements(TArray<FMeshBatch>& outBatches) const
{
	GetDynamicMeshElements(nullptr, outBatches);
}

void FBoundedTextRenderSceneProxy::GetDynamicMeshElements(const FSceneView*, TArray<FMeshBatch>& outBatches) const
{
	for (const FBatch& batch : Batches)
	{
		FMeshBatch& mesh = outBatches.AddDefaulted_GetRef();
		mesh.Material = Material;
		mesh.FirstIndex = batch.FirstIndex;
		mesh.NumPrimitives = batch.NumIndices / 3;
		mesh.MinVertexIndex = batch.FirstVertex;
		mesh.MaxVertexIndex = batch.FirstVertex + batch.NumVertices - 1;
		mesh.ReverseCulling = IsLocalToWorldDeterminantNegative();
		mesh.bCanApplyViewModeOverrides = !IsAlwaysText;
	}
}
