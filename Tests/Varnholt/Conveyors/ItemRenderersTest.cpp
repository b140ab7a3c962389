#include "Conveyors/QPConveyorItemInstanceComponent.h"
#include "Conveyors/QPConveyorItemRendererWriter.h"
#include "Engine/Texture2D.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(ConveyorItemRenderers, KeepItemsWithinTheirBounds)
{
	FTestWorld world;
	auto* const items = NewObject<UQPConveyorItemInstanceComponent>(world.Spawn<AActor>());
	items->SetStaticMesh(MakeTestMesh(FBox(FVector(-10), FVector(10))));
	items->RegisterComponent();
	const auto moveLastTo = [&](double x)
	{
		items->UpdateCustomBounds({FTransform(), FTransform(FVector(x, 0, 0))}, 0, 2);
		items->UpdateRenderState_internal();
		return items->Bounds;
	};
	const FBoxSphereBounds bounds = moveLastTo(300);
	EXPECT_TRUE(bounds.GetBox().IsInside(FVector(310, 0, 0)));
	EXPECT_EQ(moveLastTo(350), bounds) << "there is room left";
	EXPECT_TRUE(moveLastTo(500).GetBox().IsInside(FVector(510, 0, 0)));
}

TEST(ConveyorItemRenderers, StoreValuesInTextures)
{
	using FWriter = QPConveyorItemRendererWriter;
	TObjectPtr<UTexture2D> texture;
	TArray<uint8> buffer;
	FWriter::SetupBuffer(texture, buffer, PF_A16B16G16R16, 2, 1, TEXT("Items"));
	FWriter::ResizeBuffer(texture, buffer, 2, 2, TEXT("Items"));
	FWriter::PackValue(1.9f, 2.2f, 256.7f, -1, buffer, 3, FWriter::GetNumComponentsByFormat(PF_A16B16G16R16));
	FWriter::FlushBuffer(*texture, buffer, FVector4(1, 0, 1, 1), true);
	TArray<uint8> expected;
	expected.SetNumZeroed(32);
	EXPECT_EQ(buffer, expected);
	expected[8] = 1;
	expected[10] = 2;
	expected[13] = 1;
	EXPECT_EQ(texture->GetPixels(), expected);
}
