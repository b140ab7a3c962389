#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "TestMeshes.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	struct InstancedMesh : testing::Test
	{
		FTestWorld World;
		AActor* Owner = World.Spawn<AActor>();

		template <typename T = UInstancedStaticMeshComponent>
		T* Make(const FVector& location = FVector::ZeroVector)
		{
			T* const component = NewObject<T>(Owner);
			component->SetStaticMesh(MakeTestMesh(FBox(FVector(-10), FVector(10))));
			component->SetRelativeLocation(location);
			return component;
		}
		/** Adds instances 100 cm apart. Each has its number in its custom data. */
		template <typename T>
		static void Fill(T* component, int32 count)
		{
			component->NumCustomDataFloats = 2;
			for (int32 index = 0; index < count; ++index)
			{
				EXPECT_EQ(component->AddInstance(FTransform(FVector(100 * index, 0, 0))), index);
				component->SetCustomDataValue(index, 1, float(index));
			}
		}
		/** Returns the numbers from Fill() in the current order. Checks that places and custom data agree. */
		static TArray<int32> GetOrder(const UInstancedStaticMeshComponent* component)
		{
			TArray<int32> order;
			for (int32 index = 0; index < component->GetInstanceCount(); ++index)
			{
				FTransform transform;
				EXPECT_TRUE(component->GetInstanceTransform(index, transform));
				order.Add(int32(transform.GetLocation().X / 100));
				EXPECT_EQ(component->PerInstanceSMCustomData[index * 2 + 1], float(order.Last()));
			}
			EXPECT_EQ(component->PerInstanceSMCustomData.Num(), order.Num() * component->NumCustomDataFloats);
			return order;
		}
	};
}

TEST_F(InstancedMesh, RemovedInstancesAreReplacedByTheLastOnes)
{
	const struct
	{
		TArray<int32> Removed;
		bool Result;
		TArray<int32> Order;
	} cases[] = {
		{{0}, true, {4, 1, 2, 3}},
		{{4}, true, {0, 1, 2, 3}},
		{{5}, false, {0, 1, 2, 3, 4}},
		{{0, 1}, true, {3, 4, 2}},
		{{1, 0}, true, {3, 4, 2}},
		{{0, 4, 0}, true, {3, 1, 2}},
		{{3, -1, 0}, false, {4, 1, 2}},
		{{0, 1, 2, 3, 4}, true, {}},
	};
	for (const auto& each : cases)
	{
		UInstancedStaticMeshComponent* const component = Make();
		component->RegisterComponent();
		Fill(component, 5);
		// A list of handles beside the component, which has to be updated when instances move.
		TArray<int32> handles = {0, 1, 2, 3, 4};
		component->OnInstanceMoved.AddLambda(
			[&handles](UInstancedStaticMeshComponent*, int32 from, int32 to) { handles[to] = handles[from]; });
		EXPECT_EQ(component->RemoveInstances(each.Removed), each.Result);
		EXPECT_EQ(GetOrder(component), each.Order);
		handles.SetNum(component->GetInstanceCount());
		EXPECT_EQ(handles, each.Order);
		component->DestroyComponent();
	}
}

TEST_F(InstancedMesh, RarelyReallocatesWhileInstancesAreAdded)
{
	UInstancedStaticMeshComponent* const component = Make();
	struct FOpen : UInstancedStaticMeshComponent
	{
		using UInstancedStaticMeshComponent::GetInstanceTransforms;
	};
	const auto getTransforms = &FOpen::GetInstanceTransforms;
	const void* room = nullptr;
	int32 numMoves = 0;
	for (int32 index = 0; index < 5000; ++index)
	{
		component->AddInstances({FTransform(FVector(index)), FTransform(FVector(-index))}, false);
		numMoves += Exchange(room, static_cast<const void*>((component->*getTransforms)().GetData())) != room;
	}
	EXPECT_LT(numMoves, 100) << "not all of them each time";
}

TEST_F(InstancedMesh, KeepsInstancesAndCustomDataWhenReregistered)
{
	UInstancedStaticMeshComponent* const component = Make(FVector(0, 0, 500));
	Fill(component, 3);
	component->RegisterComponent();
	component->UnregisterComponent();
	component->RegisterComponent();
	EXPECT_EQ(GetOrder(component), TArray<int32>({0, 1, 2}));

	// Added floats are zero, and the existing ones stay.
	component->NumCustomDataFloats = 3;
	EXPECT_TRUE(component->SetCustomDataValue(1, 2, 7.f));
	EXPECT_EQ(component->PerInstanceSMCustomData, TArray<float>({0, 0, 0, 0, 1, 7, 0, 2, 0}));
	const float tooMany[] = {1, 2, 3, 4};
	EXPECT_TRUE(component->SetCustomData(2, tooMany));
	EXPECT_EQ(component->PerInstanceSMCustomData, TArray<float>({0, 0, 0, 0, 1, 7, 1, 2, 3}));
	EXPECT_FALSE(component->SetCustomData(3, tooMany));

	FTransform transform;
	component->UpdateInstanceTransform(0, FTransform(FVector(0, 50, 0)), true);
	component->GetInstanceTransform(0, transform);
	EXPECT_EQ(transform.GetLocation(), FVector(0, 50, -500));
	EXPECT_EQ(component->AddInstance(FTransform(FVector(1000, 0, 0)), true), 3);
	EXPECT_TRUE(component->Bounds.GetBox().IsInsideOrOn(FVector(1010, 10, 10)));
	component->RemoveInstance(3);
	component->UpdateBounds();
	EXPECT_EQ(component->Bounds.GetBox().Max, FVector(210, 60, 510));
}

TEST_F(InstancedMesh, FindsInstancesInASphere)
{
	UInstancedStaticMeshComponent* const plain = Make(FVector(0, 0, 500));
	UHierarchicalInstancedStaticMeshComponent* const tree = Make<UHierarchicalInstancedStaticMeshComponent>(FVector(0, 0, 500));
	Fill(plain, 5);
	Fill(tree, 5);
	const struct
	{
		FVector Center;
		float Radius;
		bool InWorld;
		TArray<int32> Places;
		TArray<int32> Bounds;
	} cases[] = {
		{FVector(200, 0, 0), 0.01f, false, {2}, {2}},
		{FVector(200, 0, 500), 101.f, true, {1, 2, 3}, {1, 2, 3}},
		{FVector(200, 0, 500), 91.f, true, {2}, {1, 2, 3}},
		{FVector(250, 0, 500), 39.f, true, {}, {}},
		{FVector(200, 0, 0), 100.f, true, {}, {}},
	};
	for (const auto& each : cases)
	{
		EXPECT_EQ(plain->GetInstancesOverlappingSphere(each.Center, each.Radius, each.InWorld), each.Places);
		EXPECT_EQ(tree->GetInstancesOverlappingSphere(each.Center, each.Radius, each.InWorld), each.Bounds);
	}
}

TEST_F(InstancedMesh, AcceptsAPrebuiltInstanceTree)
{
	UHierarchicalInstancedStaticMeshComponent* const component = Make<UHierarchicalInstancedStaticMeshComponent>();
	component->RegisterComponent();
	TArray<FMatrix> transforms = {
		FTransform(FVector(0, 0, 0)).ToMatrixWithScale(), FTransform(FVector(100, 0, 0)).ToMatrixWithScale()};
	TArray<float> floats;
	TArray<FClusterNode> tree;
	TArray<int32> sorted;
	TArray<int32> reorder;
	int32 layers = 0;
	UHierarchicalInstancedStaticMeshComponent::BuildTreeAnyThread(
		transforms, floats, 0, FBox(FVector(-10), FVector(10)), tree, sorted, reorder, layers, 16384, false);
	EXPECT_EQ(tree[0].BoundMax, FVector3f(110, 10, 10));
	TArray<FInstancedStaticMeshInstanceData> none;
	component->AcceptPrebuiltTree(none, tree, layers, transforms.Num());
	EXPECT_EQ(component->GetInstanceCount(), 0);
	EXPECT_EQ(component->GetNumRenderInstances(), 2);
}
