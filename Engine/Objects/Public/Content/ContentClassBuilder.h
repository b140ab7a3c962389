#pragma once

#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "Serialization/CustomVersion.h"
#include "Templates/UniquePtr.h"
#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"

struct FContentDeclaration;

/**
 * Declares a content class in C++ instead of a content file. Default values can also be set by typed C++ code:
 *
 *	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Miner"), AQPResourceExtractor::StaticClass())
 *		.Defaults<AQPResourceExtractor>([](auto& defaults) { defaults.mPowerConsumption = 5; })
 *		.Override(TEXT("OnHasPowerChanged"), [](AQPResourceExtractor* self, bool hasPower) { ... })
 *		.Load();
 *
 * Game thread only. Declare() adds the class to the asset registry, Load() also loads it into memory.
 */
class ENGINE_API FContentClassBuilder
{
public:
	FContentClassBuilder(const TCHAR* packageName, const UClass* parent);
	FContentClassBuilder(const TCHAR* packageName, const TCHAR* parentPath);
	~FContentClassBuilder();

	FContentClassBuilder& Abstract();
	/** Adds an interface to the class. C++ casts to this interface return null, so callers need its Execute_ functions. */
	FContentClassBuilder& Implements(const UClass* interfaceClass);
	/** Sets a default value from a text, as in a content file. AssetRegistrySearchable values also go to the asset registry. */
	FContentClassBuilder& Value(const TCHAR* property, const TCHAR* text);
	/** Sets any number of default values. `set` is called when the default object is created. */
	template <typename T, typename Function>
	FContentClassBuilder& Defaults(Function&& set)
	{
		return AddSetter([set](UObject* defaults) { set(*static_cast<T*>(defaults)); });
	}

	/** Implements an event or function of a parent class. The body receives the object, followed by the parameters. */
	template <typename Function>
	FContentClassBuilder& Override(const TCHAR* function, Function&& body)
	{
		return AddFunction(function, MakeScriptBody(static_cast<Function&&>(body)), nullptr);
	}
	/** Adds a new function. `parameters` is a struct whose members are the function's parameters. */
	FContentClassBuilder& AddFunction(const TCHAR* function, FTypedScriptBody body, const UStruct* parameters);

	/** Adds a component, or changes the component that the parent class has under this name. Attached to the root component by default. */
	template <typename T, typename Function>
	FContentClassBuilder& Component(
		const TCHAR* name, Function&& set, const TCHAR* attachTo = nullptr, const TCHAR* socket = nullptr)
	{
		return AddComponent(
			name, T::StaticClass(), [set](UObject* values) { set(*static_cast<T*>(values)); }, attachTo, socket);
	}

	FContentClassBuilder& Tag(const TCHAR* name, const TCHAR* value);

	/** Declares the class without loading it. Returns its path, for example "/Game/Test/BP_Miner.BP_Miner_C". */
	FString Declare();
	UClass* Load();

private:
	using FSetter = TFunction<void(UObject*)>;
	FContentClassBuilder& AddSetter(FSetter set);
	FContentClassBuilder& AddComponent(
		const TCHAR* name, const UClass* type, FSetter set, const TCHAR* attachTo, const TCHAR* socket);

	TUniquePtr<FContentDeclaration> Declaration;
};

/** Unloads content, for tests. Its objects become garbage. Content that was declared in C++ has to be declared again. */
ENGINE_API void UnloadContent(const TCHAR* packageName);
