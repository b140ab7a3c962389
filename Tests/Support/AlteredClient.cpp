#include "AlteredClient.h"

#include "Engine/NetDriver.h"
#include "Mangle.h"
#include "Net/NetInterference.h"
#include "NetBench.h"
#include "UObject/Class.h"
#include "UObject/NoExportTypes.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"

#include <limits>

namespace
{
	/** Returns the functions of a class and of its base classes that this machine can call on the other side of the connection. */
	TArray<UFunction*> GetFunctions(const FNetMachine& machine, const UClass* type)
	{
		const uint32 kinds = machine->IsNetMode(NM_Client) ? FUNC_NetServer : FUNC_NetClient | FUNC_NetMulticast;
		TArray<UFunction*> functions;
		for (UFunction* const function : TFieldIterator<UFunction>(type))
		{
			if (function->HasAnyFunctionFlags(kinds))
			{
				functions.Add(function);
			}
		}
		return functions;
	}

	template <typename T>
	const T& Pick(FRandomStream& random, const TArray<T>& values)
	{
		return values[random.RandHelper(values.Num())];
	}
}

FAlteredClient::FAlteredClient(const FNetMachine& machine, int32 seed) : Machine(machine), Random(seed + GetMangleSeed()) {}

FAlteredClient::~FAlteredClient()
{
	if (UNetDriver* const driver = ChangedDriver.Get(true))
	{
		driver->Interference->ChangeCall = nullptr;
	}
}

void FAlteredClient::AddReferencedObjects(FReferenceCollector& collector)
{
	for (auto& [function, calls] : KnownCalls)
	{
		for (const FKnownCall& call : calls)
		{
			collector.AddPropertyReferences(function, call.Arguments->GetStructMemory());
		}
	}
}

FString FAlteredClient::GetReferencerName() const
{
	return TEXT("FAlteredClient");
}

void FAlteredClient::Send(int32 numCalls)
{
	LookAround();
	while (numCalls-- > 0 && !Targets.IsEmpty())
	{
		UObject* const target = Pick(Random, Pick(Random, Targets));
		IsPolite = Random.RandHelper(2) == 0;
		Call(*target, Pick(Random, GetFunctions(Machine, target->GetClass())));
	}
}

void FAlteredClient::DamageCalls()
{
	UNetDriver& driver = *Machine->GetNetDriver();
	ChangedDriver = &driver;
	if (!driver.Interference)
	{
		driver.Interference = MakeUnique<FNetInterference>();
	}
	driver.Interference->ChangeCall = [this](UObject& target, UFunction& function, void* arguments)
	{
		constexpr int32 maxPerFunction = 8;
		// An honest player has to get further, otherwise there would be few kinds of calls.
		constexpr int32 numHonest = 9;
		if (IsRepeating)
		{
			return arguments;
		}
		TArray<FKnownCall>& calls = KnownCalls.FindOrAdd(&function);
		if (calls.Num() == maxPerFunction)
		{
			calls.RemoveAt(Random.RandHelper(maxPerFunction));
		}
		calls.Add({&target, &function, Copy(function, arguments)});
		if (Random.RandHelper(numHonest + 1) < numHonest)
		{
			return arguments;
		}
		LookAround();
		Damaged = Copy(function, arguments);
		Damage(&function, Damaged->GetStructMemory());
		return static_cast<void*>(Damaged->GetStructMemory());
	};
}

void FAlteredClient::Repeat(int32 numCalls)
{
	TArray<const UFunction*> functions;
	KnownCalls.GetKeys(functions);
	LookAround();
	const TGuardValue<bool> repeating(IsRepeating, true);
	for (; numCalls > 0 && !functions.IsEmpty(); --numCalls)
	{
		const FKnownCall& call = Pick(Random, KnownCalls[Pick(Random, functions)]);
		UObject* const target = call.Target.Get();
		AActor* const actor = !target || target->IsA<AActor>() ? static_cast<AActor*>(target) : target->GetTypedOuter<AActor>();
		UNetDriver* const driver = actor ? actor->GetNetDriver() : nullptr;
		if (!driver)
		{
			continue;
		}
		const TUniquePtr<FStructOnScope> arguments = Copy(*call.Function, call.Arguments->GetStructMemory());
		for (int32 numChanges = Random.RandHelper(4); numChanges > 0; --numChanges)
		{
			Damage(call.Function, arguments->GetStructMemory());
		}
		driver->ProcessRemoteFunction(actor, call.Function, arguments->GetStructMemory(), nullptr, nullptr, target);
	}
}

TUniquePtr<FStructOnScope> FAlteredClient::Copy(UFunction& function, void* arguments)
{
	TUniquePtr<FStructOnScope> copy = MakeUnique<FStructOnScope>(&function);
	for (const FProperty* const argument : TFieldIterator<FProperty>(&function))
	{
		argument->CopyCompleteValue(
			argument->ContainerPtrToValuePtr<void>(copy->GetStructMemory()), argument->ContainerPtrToValuePtr<void>(arguments));
	}
	return copy;
}

void FAlteredClient::Damage(const UStruct* type, void* container)
{
	TArray<const FProperty*> properties;
	for (const FProperty* const property : TFieldIterator<FProperty>(type))
	{
		properties.Add(property);
	}
	if (!properties.IsEmpty())
	{
		const FProperty& property = *Pick(Random, properties);
		Damage(property, property.ContainerPtrToValuePtr<void>(container, Random.RandHelper(property.ArrayDim)));
	}
}

void FAlteredClient::Damage(const FProperty& property, void* value)
{
	IsPolite = Random.RandHelper(2) == 0;
	NumEntriesLeft = 10000;
	const FStructProperty* const members = CastField<FStructProperty>(&property);
	const FArrayProperty* const list = CastField<FArrayProperty>(&property);
	if (members)
	{
		Damage(members->Struct, value);
	}
	else if (list && FScriptArrayHelper(list, value).Num() > 0)
	{
		FScriptArrayHelper elements(list, value);
		const int32 choice = Random.RandHelper(8);
		if (choice == 0)
		{
			elements.Resize(Random.RandHelper(elements.Num() * 2));
		}
		else
		{
			Damage(*list->Inner, elements.GetRawPtr(Random.RandHelper(elements.Num())));
		}
	}
	else
	{
		Fill(property, value);
	}
}

TArray<UClass*> FAlteredClient::FindTypes(const UClass* base)
{
	TArray<UClass*> types;
	GetDerivedClasses(base, types);
	return types.FilterByPredicate(
		[](const UClass* type)
		{
			const FString path = type->GetPathName();
			return path.StartsWith(TEXT("/Script/")) ||
				   (path.StartsWith(TEXT("/Game/")) && !path.StartsWith(TEXT("/Game/Test/")));
		});
}

void FAlteredClient::LookAround()
{
	if (Defaults.IsEmpty())
	{
		for (UClass* const type : FindTypes(UObject::StaticClass()))
		{
			Defaults.Add(type->GetDefaultObject());
		}
	}
	Objects.Reset();
	TMap<UClass*, TArray<UObject*>> byClass;
	if (UWorld* const world = Machine.GetWorld())
	{
		ForEachObjectWithOuter(world,
			[&](UObject* object)
			{
				Objects.Add(object);
				byClass.FindOrAdd(object->GetClass()).Add(object);
			});
	}
	Targets.Reset();
	for (auto& [type, objects] : byClass)
	{
		if (!GetFunctions(Machine, type).IsEmpty())
		{
			Targets.Add(MoveTemp(objects));
		}
	}
}

void FAlteredClient::Call(UObject& target, UFunction* function)
{
	AActor* const actor = target.IsA<AActor>() ? static_cast<AActor*>(&target) : target.GetTypedOuter<AActor>();
	UNetDriver* const driver = actor ? actor->GetNetDriver() : nullptr;
	if (driver)
	{
		FStructOnScope arguments(function);
		NumEntriesLeft = 10000;
		Fill(function, arguments.GetStructMemory());
		// Uses the driver directly, because an unaltered client does not send calls on actors that it does not own.
		driver->ProcessRemoteFunction(actor, function, arguments.GetStructMemory(), nullptr, nullptr, &target);
	}
}

void FAlteredClient::Fill(const UStruct* type, void* container)
{
	for (const FProperty* const property : TFieldIterator<FProperty>(type))
	{
		for (int32 index = 0; index < property->ArrayDim; ++index)
		{
			Fill(*property, property->ContainerPtrToValuePtr<void>(container, index));
		}
	}
}

UObject* FAlteredClient::PickObject(TFunctionRef<bool(const UObject*)> isAllowed)
{
	const TArray<UObject*>& objects = Random.RandHelper(4) == 0 ? Defaults : Objects;
	// Picks only objects that the parameter allows, because others arrive as null.
	const int32 start = Random.RandHelper(objects.Num() + 1);
	for (int32 step = 0; step < objects.Num(); ++step)
	{
		UObject* const object = objects[(start + step) % objects.Num()];
		if (isAllowed(object))
		{
			return object;
		}
	}
	return nullptr;
}

FSoftObjectPath FAlteredClient::MakePath()
{
	static const TCHAR* const paths[] = {TEXT(""), TEXT("/Game/Maps/Camp.Camp"), TEXT("/Game/Missing.Missing:Part.Part"),
		TEXT("'/Game/A.B'"), TEXT("/Script/Engine"), TEXT(".:..:")};
	const int32 choice = Random.RandHelper(int32(std::size(paths)) + 2);
	if (choice < int32(std::size(paths)))
	{
		return FSoftObjectPath(paths[choice]);
	}
	return choice == int32(std::size(paths)) ? FSoftObjectPath(PickObject([](const UObject*) { return true; }))
											 : FSoftObjectPath(FString(TEXT("/Game/A.A:")).RightPad(5000) + TEXT("x"));
}

FText FAlteredClient::MakeText()
{
	const FString name = FString::Printf(TEXT("Altered%d"), Random.RandHelper(100000));
	if (IsPolite)
	{
		return FText::FromString(name);
	}
	if (Random.RandHelper(2) == 0)
	{
		return FText::FromStringTable(FName(name), name);
	}
	// Each level would be eight times as long as the one before.
	FText text = FText::FromString(name);
	for (int32 level = 0; level < 14; ++level)
	{
		text = FText::Format(INVTEXT("{0}{0}{0}{0}{0}{0}{0}{0}"), text);
	}
	FFormatOrderedArguments unused;
	unused.Init(text, 30);
	return FText::Format(INVTEXT("Altered"), unused);
}

void FAlteredClient::Fill(const FProperty& property, void* value)
{
	constexpr double infinity = std::numeric_limits<double>::infinity();
	if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
	{
		if (number->IsFloatingPoint())
		{
			static const TArray<double> broken = {
				-1e300, 1e30, 1e13, -infinity, infinity, std::numeric_limits<double>::quiet_NaN()};
			number->SetFloatingPointPropertyValue(value, IsPolite ? Random.FRandRange(-1000., 1000.) : Pick(Random, broken));
		}
		else
		{
			static const TArray<int64> whole = {
				-1, 255, 65535, TNumericLimits<int32>::Min(), TNumericLimits<int32>::Max(), TNumericLimits<int64>::Max()};
			number->SetIntPropertyValue(value, IsPolite ? Random.RandHelper(8) : Pick(Random, whole));
		}
	}
	else if (const FEnumProperty* const choice = CastField<FEnumProperty>(&property))
	{
		const int32 count = IsPolite ? choice->GetEnum()->NumEnums() : 256;
		choice->GetUnderlyingProperty()->SetIntPropertyValue(value, int64(Random.RandHelper(count)));
	}
	else if (const FBoolProperty* const yes = CastField<FBoolProperty>(&property))
	{
		yes->SetPropertyValue(value, Random.RandHelper(2) == 0);
	}
	else if (property.IsA<FStrProperty>())
	{
		static const FString texts[] = {TEXT(""), TEXT("%s%n"), TEXT("../../x?a=b\n\""), FString(TEXT("x")).RightPad(50000)};
		// Limits the number of long texts, because they would cost the client more time than the server.
		constexpr int32 longText = 1000;
		const int32 choice = Random.RandHelper(IsPolite || NumEntriesLeft < longText ? 3 : 4);
		NumEntriesLeft -= choice == 3 ? longText : 0;
		*static_cast<FString*>(value) = texts[choice];
	}
	else if (property.IsA<FTextProperty>())
	{
		*static_cast<FText*>(value) = MakeText();
	}
	else if (property.IsA<FNameProperty>())
	{
		*static_cast<FName*>(value) = FName(*FString::Printf(TEXT("Altered%d"), Random.RandHelper(100000)));
	}
	else if (const FClassProperty* const type = CastField<FClassProperty>(&property))
	{
		const TArray<UClass*>* const known = Types.Find(type->MetaClass);
		const TArray<UClass*>& types = known ? *known : Types.Add(type->MetaClass, FindTypes(type->MetaClass));
		type->SetObjectPropertyValue(value, types.IsEmpty() || Random.RandHelper(8) == 0 ? nullptr : Pick(Random, types));
	}
	else if (const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(&property))
	{
		const auto isAllowed = [reference](const UObject* object) { return reference->IsAllowed(object); };
		reference->SetObjectPropertyValue(value, Random.RandHelper(8) == 0 ? nullptr : PickObject(isAllowed));
	}
	else if (const FStructProperty* const members = CastField<FStructProperty>(&property))
	{
		if (members->Struct == TBaseStructure<FSoftObjectPath>::Get())
		{
			*static_cast<FSoftObjectPath*>(value) = MakePath();
		}
		Fill(members->Struct, value);
	}
	else if (const FArrayProperty* const list = CastField<FArrayProperty>(&property))
	{
		FScriptArrayHelper elements(list, value);
		const bool isHuge = !IsPolite && Random.RandHelper(8) == 0;
		elements.Resize(FMath::Min(Random.RandHelper(isHuge ? 5000 : 4), NumEntriesLeft));
		NumEntriesLeft -= elements.Num();
		for (int32 index = 0; index < elements.Num(); ++index)
		{
			Fill(*list->Inner, elements.GetRawPtr(index));
		}
	}
}
