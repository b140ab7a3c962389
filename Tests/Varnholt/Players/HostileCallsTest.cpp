#include "BuildGun/QPBuildGun.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Containers/StringConv.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "UObject/Class.h"
#include "UObject/Property.h"

#include <limits>

// A player may ask the server for anything, with any arguments. All that it costs is that player's own place in the game.

namespace
{
	/** Fills parameters with what no window of the game would send. */
	class FNonsense
	{
	public:
		FNonsense(FRandomStream& random, UWorld* world) : Random(random)
		{
			ForEachObjectWithOuter(world, [this](UObject* object) { Objects.Add(object); });
		}

		void Fill(const UStruct* type, void* container) const
		{
			for (const FProperty* const property : TFieldIterator<FProperty>(type))
			{
				for (int32 index = 0; index < property->ArrayDim; ++index)
				{
					Fill(*property, property->ContainerPtrToValuePtr<void>(container, index));
				}
			}
		}

	private:
		void Fill(const FProperty& property, void* value) const
		{
			if (property.IsA<FNumericProperty>())
			{
				const FNumericProperty& number = static_cast<const FNumericProperty&>(property);
				constexpr int64 whole[] = {0, 1, -1, 3, 255, TNumericLimits<int32>::Min(), TNumericLimits<int32>::Max()};
				constexpr double broken[] = {
					0., -1., 1e30, -1e300, std::numeric_limits<double>::infinity(), std::numeric_limits<double>::quiet_NaN()};
				number.IsFloatingPoint() ? number.SetFloatingPointPropertyValue(value, broken[Random.RandHelper(6)])
										 : number.SetIntPropertyValue(value, whole[Random.RandHelper(7)]);
			}
			else if (property.IsA<FEnumProperty>())
			{
				*static_cast<uint8*>(value) = uint8(Random.RandHelper(256));
			}
			else if (property.IsA<FStrProperty>())
			{
				const FString texts[] = {TEXT(""), TEXT("%s%n"), TEXT("../../x?a=b\n\""), FString(TEXT("x")).RightPad(5000)};
				*static_cast<FString*>(value) = texts[Random.RandHelper(4)];
			}
			else if (property.IsA<FClassProperty>())
			{
				UClass* const meta = static_cast<const FClassProperty&>(property).MetaClass;
				static_cast<const FClassProperty&>(property).SetObjectPropertyValue(value, Random.RandHelper(2) ? meta : nullptr);
			}
			else if (property.IsA<FObjectPropertyBase>())
			{
				// Of the right class: the others become null on the way.
				const FObjectPropertyBase& reference = static_cast<const FObjectPropertyBase&>(property);
				const TArray<UObject*> fitting =
					Objects.FilterByPredicate([&](const UObject* object) { return reference.IsAllowed(object); });
				reference.SetObjectPropertyValue(
					value, fitting.IsEmpty() || Random.RandHelper(4) == 0 ? nullptr : fitting[Random.RandHelper(fitting.Num())]);
			}
			else if (property.IsA<FStructProperty>())
			{
				Fill(static_cast<const FStructProperty&>(property).Struct, value);
			}
			else if (property.IsA<FArrayProperty>())
			{
				const FArrayProperty& array = static_cast<const FArrayProperty&>(property);
				FScriptArrayHelper elements(&array, value);
				elements.Resize(Random.RandHelper(4));
				for (int32 index = 0; index < elements.Num(); ++index)
				{
					Fill(*array.Inner, elements.GetRawPtr(index));
				}
			}
		}

		FRandomStream& Random;
		TArray<UObject*> Objects;
	};

	class HostileCalls : public FJoinedPlayersTest
	{
	protected:
		HostileCalls() : FJoinedPlayersTest(TEXT("Camp")) {}

		/** Every call that the player's machine can send, once. But the dead can do little, so this one stays alive. */
		void SendAll(const FNetMachine& client, FRandomStream& random) const
		{
			const FNonsense nonsense(random, client.GetWorld());
			TArray<TWeakObjectPtr<UObject>> own;
			for (AActor* const actor : {static_cast<AActor*>(GetController(client)), static_cast<AActor*>(GetState(client)),
					 static_cast<AActor*>(GetBody(client)),
					 static_cast<AActor*>(GetBody(client) ? GetBody(client)->GetBuildGun() : nullptr)})
			{
				if (actor)
				{
					own.Add(actor);
					ForEachObjectWithOuter(actor, [&own](UObject* object) { own.Add(object); });
				}
			}
			for (const TWeakObjectPtr<UObject>& object : own)
			{
				for (UFunction* const function : TFieldIterator<UFunction>(object.IsValid() ? object->GetClass() : nullptr))
				{
					if (object.IsValid() && function->HasAnyFunctionFlags(FUNC_NetServer) &&
						function->GetFName() != TEXT("Server_Suicide"))
					{
						TArray<uint64> parameters;
						parameters.SetNumZeroed(function->ParmsSize / 8 + 1);
						for (const FProperty* const property : TFieldIterator<FProperty>(function))
						{
							property->InitializeValue_InContainer(parameters.GetData());
						}
						nonsense.Fill(function, parameters.GetData());
						SCOPED_TRACE(TCHAR_TO_UTF8(*function->GetPathName()));
						object->ProcessEvent(function, parameters.GetData());
						for (const FProperty* const property : TFieldIterator<FProperty>(function))
						{
							property->DestroyValue_InContainer(parameters.GetData());
						}
					}
				}
			}
		}
	};
}

TEST_F(HostileCalls, LeaveTheServerAndTheOthersAlone)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	FRandomStream random(7);
	for (int32 round = 0; round < 8; ++round)
	{
		FNetMachine* mallory = &Join(TEXT("Mallory"));
		for (int32 pass = 0; pass < 5 && GetController(*mallory); ++pass)
		{
			// What the gun is asked for counts only while it is out.
			if (GetBody(*mallory) && !GetBody(*mallory)->IsBuildGunEquipped())
			{
				pass % 2 ? GetBody(*mallory)->HotKeyDismantle()
						 : GetBody(*mallory)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildLowPole")));
				Bench.Step(10);
			}
			SendAll(*mallory, random);
			Bench.Step(3);
		}
		Bench.RemoveClient(*mallory);
		Bench.Step(3);
	}
	EXPECT_TRUE(GetBody(ann) && GetBody(ann)->IsAliveAndWell());
	EXPECT_TRUE(FindOnServer(TEXT("Ann")));
}
