#include "Components/BoxComponent.h"
#include "Decor/QPBoundedTextRenderComponent.h"
#include "Engine/Font.h"
#include "Engine/Texture2D.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	/** Letters have a size of 10 by 20, on a page of 100 by 100. The letter "b" lies on a second page. */
	class BoundedText : public testing::Test
	{
	protected:
		BoundedText()
		{
			Font->AddToRoot();
			Font->Characters.SetNum(128);
			for (FFontCharacter& character : Font->Characters)
			{
				character.USize = 10;
				character.VSize = 20;
			}
			Font->Characters['b'].TextureIndex = 1;
			Font->Textures = {UTexture2D::CreateTransient(100, 100), UTexture2D::CreateTransient(100, 100)};
			Text = NewObject<UQPBoundedTextRenderComponent>(World.Spawn<AActor>());
			Text->SetFont(Font);
			Text->SetWorldSize(1 / Text->InvDefaultSize);
		}
		~BoundedText() override { Font->RemoveFromRoot(); }

		TUniquePtr<FBoundedTextRenderSceneProxy> Draw(const FString& text) const
		{
			Text->SetText(FText::AsCultureInvariant(text));
			TUniquePtr<FBoundedTextRenderSceneProxy> proxy(static_cast<FBoundedTextRenderSceneProxy*>(Text->CreateSceneProxy()));
			proxy->CreateRenderThreadResources();
			return proxy;
		}
		/** Describes each letter by its left and right edge and its top: "0..10@0 10..20@0" */
		static std::string Tell(const FBoundedTextRenderSceneProxy& proxy)
		{
			std::string places;
			const auto& vertices = proxy.GetVertices();
			for (int32 first = 0; first < vertices.Num(); first += 4)
			{
				const auto tell = [](float value) { return std::to_string(FMath::RoundToInt(value)); };
				places += (first ? " " : "") + tell(-vertices[first].Position.Y) + ".." + tell(-vertices[first + 3].Position.Y) +
						  "@" + tell(-vertices[first].Position.Z);
			}
			return places;
		}

		FTestWorld World;
		UFont* Font = NewObject<UFont>();
		UQPBoundedTextRenderComponent* Text;
	};
}

TEST_F(BoundedText, BreaksLinesAndObeysItsAlignment)
{
	const struct
	{
		const TCHAR* Text;
		EHorizTextAligment Alignment;
		const char* Places;
	} cases[] = {
		{TEXT("aa\na"), EHTA_Left, "0..10@0 10..20@0 0..10@20"},
		{TEXT("aa<br>a"), EHTA_Left, "0..10@0 10..20@0 0..10@20"},
		{TEXT("a\n\na"), EHTA_Left, "0..10@0 0..10@40"},
		{TEXT("aa"), EHTA_Center, "-10..0@0 0..10@0"},
		{TEXT("aa"), EHTA_Right, "-20..-10@0 -10..0@0"},
		{TEXT("a\u20aca"), EHTA_Left, "0..10@0 10..20@0"},
		{TEXT(""), EHTA_Left, ""},
	};
	for (const auto& item : cases)
	{
		Text->SetHorizontalAlignment(item.Alignment);
		EXPECT_EQ(Tell(*Draw(item.Text)), item.Places) << FString(item.Text);
	}
	TArray<FMeshBatch> batches;
	Draw(TEXT("aabba"))->DrawStaticElements(batches);
	ASSERT_EQ(batches.Num(), 3) << "one for each run on the same page";
	EXPECT_EQ(batches[1].FirstIndex, 12);
	EXPECT_EQ(batches[1].NumPrimitives, 4);
}

TEST_F(BoundedText, IsClippedAtItsBox)
{
	UBoxComponent* const box = NewObject<UBoxComponent>(Text->GetOwner());
	box->InitBoxExtent(FVector(10, 15, 5));
	Text->AssignBoundingBox(box);
	const auto proxy = Draw(TEXT("aaa"));
	EXPECT_EQ(Tell(*proxy), "0..10@0 10..15@0 15..15@0");
	const auto& cut = proxy->GetVertices()[7];
	EXPECT_FLOAT_EQ(cut.U, 0.05f) << "half of the letter, not a narrow one";
	EXPECT_FLOAT_EQ(cut.V, 0.05f);
	// A very long text is cut, so that 16-bit indices are enough for its vertices.
	FString longText;
	for (int32 index = 0; index < 20000; ++index)
	{
		longText += TEXT("a");
	}
	const auto longest = Draw(longText);
	EXPECT_EQ(longest->GetVertices().Num(), 65536);
	EXPECT_EQ(longest->GetIndices().Num(), 65536 / 4 * 6);
}
