#include "Engine/World.h"
#include "Math/RandomStream.h"
#include "Rooted.h"
#include "SignificanceRecorder.h"
#include "TestWorld.h"
#include "UObject/GarbageCollection.h"

#include <gtest/gtest.h>

namespace
{
	struct FSignificanceTest : testing::Test
	{
		const TRooted<USignificanceRecorder> Manager;

		static UNoticedObject* Make(const FVector& location, float range)
		{
			UNoticedObject* const object = NewObject<UNoticedObject>();
			object->Location = location;
			object->Range = range;
			return object;
		}
		UNoticedObject* Register(const FVector& location, float range)
		{
			UNoticedObject* const object = Make(location, range);
			Register(object);
			return object;
		}
		void Register(UNoticedObject* object)
		{
			Manager->RegisterStaticObject(object, TEXT("StaticGainLossSignificance"), EPostSignificanceType::Sequential);
		}
		void Look(std::initializer_list<FVector> from)
		{
			TArray<FTransform> viewpoints;
			for (const FVector& location : from)
			{
				viewpoints.Add(FTransform(location));
			}
			Manager->Update(viewpoints);
		}
	};
}

TEST_F(FSignificanceTest, StaticObjectsAlwaysHaveTheRightSignificance)
{
	// The manager skips objects that cannot have changed. The result has to be the same as for a check of all objects.
	FRandomStream random(7);
	const auto somewhere = [&random](double size)
	{ return FVector(random.FRandRange(-size, size), random.FRandRange(-size, size), random.FRandRange(-500.f, 500.f)); };
	TArray<UNoticedObject*> objects;
	for (int32 index = 0; index < 2000; ++index)
	{
		UNoticedObject* const object = Make(somewhere(60000), random.RandRange(0, 9) ? random.FRandRange(500.f, 20000.f) : 0.f);
		object->NumTickLevels = random.RandRange(0, 6);
		object->TickExponent = random.FRandRange(0.5f, 5.f);
		objects.Add(object);
		Register(object);
	}

	TArray<FTransform> viewpoints = {FTransform(somewhere(20000)), FTransform(somewhere(20000))};
	for (int32 step = 0; step < 400; ++step)
	{
		for (FTransform& viewpoint : viewpoints)
		{
			viewpoint.AddToTranslation(step % 50 == 49 ? somewhere(80000) : somewhere(step % 20 < 10 ? 300 : 0));
		}
		if (step == 150)
		{
			viewpoints.Add(FTransform(somewhere(20000)));
		}
		else if (step == 250)
		{
			viewpoints.RemoveAt(0);
		}
		Manager->Update(viewpoints);

		for (const UNoticedObject* object : objects)
		{
			double distance = DBL_MAX;
			for (const FTransform& viewpoint : viewpoints)
			{
				distance = FMath::Min(distance, FVector::Dist(viewpoint.GetLocation(), object->Location));
			}
			const bool isNear = object->Range > 0 && distance <= object->Range;
			ASSERT_EQ(object->bIsSignificant, isNear) << "step " << step << ", " << distance << " of " << object->Range;
			if (object->NumTickLevels >= 2)
			{
				const double nearness = 1 - FMath::Pow(distance / object->Range, double(object->TickExponent));
				const int32 level =
					isNear ? FMath::Min(int32(nearness * object->NumTickLevels), object->NumTickLevels - 1) : INDEX_NONE;
				ASSERT_EQ(object->TickLevel, level) << "step " << step << ", " << distance << " of " << object->Range;
			}
		}
	}
	for (const UNoticedObject* object : objects)
	{
		EXPECT_EQ(object->NumGains - object->NumLosses, object->bIsSignificant) << "told only of changes";
	}
}

TEST_F(FSignificanceTest, StaticObjectsComeAndGoAtAnyTime)
{
	UNoticedObject* const first = Register(FVector(100, 0, 0), 1000);
	UNoticedObject* const second = Register(FVector(200, 0, 0), 1000);
	UNoticedObject* const late = Make(FVector(300, 0, 0), 1000);
	Register(first);
	EXPECT_EQ(Manager->GetNumStaticObjects(), 2) << "a second registration is the first one";
	EXPECT_EQ(first->NumGains, 0);

	Manager->OnGain = [&](UNoticedObject* object)
	{
		Manager->RemoveStaticObject(object);
		Manager->RemoveStaticObject(object == first ? second : first);
		Register(late);
	};
	Look({FVector::ZeroVector});
	EXPECT_EQ(first->NumGains + second->NumGains, 1) << "the other one was gone before its turn";
	Manager->OnGain = nullptr;
	Look({FVector::ZeroVector});
	EXPECT_EQ(late->NumGains, 1) << "nobody moved, but it is new";

	// Destroyed objects are forgotten, even if they were not unregistered and a new object has the same address.
	late->MarkAsGarbage();
	CollectGarbage();
	for (int32 index = 0; index < 100; ++index)
	{
		Register(FVector(0, 0, 0), 10);
	}
	Look({});
	EXPECT_EQ(Manager->GetNumStaticObjects(), 100);
}

TEST_F(FSignificanceTest, ManagedObjectsUseTheirSignificanceFunction)
{
	using FInfo = USignificanceManager::FManagedObjectInfo;
	const auto measure = [](FInfo* info, const FTransform& viewpoint)
	{
		const UNoticedObject* const object = static_cast<UNoticedObject*>(info->GetObject());
		return float(1 / (1 + FVector::Dist(object->Location, viewpoint.GetLocation())));
	};
	UNoticedObject* const near = Make(FVector(9, 0, 0), 0);
	UNoticedObject* const far = Make(FVector(99, 0, 0), 0);
	UNoticedObject* const silent = Make(FVector(999, 0, 0), 0);
	TArray<FString> told;
	const auto note = [&](FInfo* info, float before, float now, bool isFinal)
	{
		told.Add(FString::Printf(TEXT("%s %.2f to %.2f%s"), info->GetObject() == near ? TEXT("near") : TEXT("far"), before, now,
			isFinal ? TEXT(", the end") : TEXT("")));
		if (info->GetObject() == near)
		{
			Manager->UnregisterObject(silent);
		}
	};
	Manager->RegisterObject(far, TEXT("Thing"), measure, EPostSignificanceType::Sequential, note);
	Manager->RegisterObject(near, TEXT("Thing"), measure, EPostSignificanceType::Sequential, note);
	Manager->RegisterObject(silent, TEXT("Thing"), measure);

	Look({FVector::ZeroVector, FVector(100, 0, 0)});
	EXPECT_EQ(told, (TArray<FString>{TEXT("far -1.00 to 0.50"), TEXT("near -1.00 to 0.10")})) << "the nearest viewpoint counts";
	ASSERT_EQ(Manager->GetManagedObjects(TEXT("Thing")).Num(), 2);
	EXPECT_EQ(Manager->GetManagedObjects(TEXT("Thing"))[0]->GetObject(), far) << "most significant first";

	told.Reset();
	Look({});
	Manager->UnregisterObject(far);
	Manager->UnregisterObject(far);
	EXPECT_EQ(told, (TArray<FString>{TEXT("far 0.50 to 0.00"), TEXT("near 0.10 to 0.00"), TEXT("far 0.00 to 0.00, the end")}));
	near->MarkAsGarbage();
	Look({FVector::ZeroVector});
	EXPECT_EQ(told.Num(), 3) << "destroyed objects hear nothing";
}
