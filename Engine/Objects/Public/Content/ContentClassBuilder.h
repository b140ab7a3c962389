#pragma once

#include "Content/ContentValue.h"
#include "Content/ScriptBody.h"
#include "Serialization/CustomVersion.h"
#include "Templates/UniquePtr.h"
#include "UObject/Class.h"
#include "UObject/ObjectPtr.h"

struct FContentDeclaration;

/**
 * Declares a content class from C++, with all that a content file can say, and typed where that is shorter:
 *
 *	UClass* const type = FContentClassBuilder(TEXT("/Game/Test/BP_Miner"), AQPResourceExtractor::StaticClass())
 *		.Defaults<AQPResourceExtractor>([](auto& defaults) { defaults.mPowerConsumption = 5; })
 *		.Override(TEXT("OnHasPowerChanged"), [](AQPResourceExtractor* self, bool hasPower) { ... })
 *		.Load();
 *
 * Game thread. The class exists from Declare() on as far as the asset registry is concerned, and in memory once it is loaded.
 */
class ENGINE_API FContentClassBuilder
{
public:
	FContentClassBuilder(const TCHAR* packageName, const UClass* parent);
	FContentClassBuilder(const TCHAR* packageName, const TCHAR* parentPath);
	~FContentClassBuilder();

	FContentClassBuilder& Abstract();
	/** In content only: casts to the native half stay null. */
	FContentClassBuilder& Implements(const UClass* interfaceClass);
	/** A default value as a content file would have it, shown to the asset registry too if it is searchable. */
	FContentClassBuilder& Value(const TCHAR* property, const TCHAR* text);
	/** Any default values at once. Runs when the default object is made. */
	template <typename T, typename Function>
	FContentClassBuilder& Defaults(Function&& set)
	{
		return AddSetter([set](UObject* defaults) { set(*static_cast<T*>(defaults)); });
	}

	/** A body for an event or function of a parent: takes the object, then its parameters. */
	template <typename Function>
	FContentClassBuilder& Override(const TCHAR* function, Function&& body)
	{
		return AddFunction(function, MakeScriptBody(static_cast<Function&&>(body)), nullptr);
	}
	/** A function that no parent has, with the parameters of a struct or of another function. */
	FContentClassBuilder& AddFunction(const TCHAR* function, FTypedScriptBody body, const UStruct* parameters);

	/** A new component, or changed values for one that a parent has. Hangs from the root unless a parent is named. */
	template <typename T, typename Function>
	FContentClassBuilder& Component(
		const TCHAR* name, Function&& set, const TCHAR* attachTo = nullptr, const TCHAR* socket = nullptr)
	{
		return AddComponent(
			name, T::StaticClass(), [set](UObject* values) { set(*static_cast<T*>(values)); }, attachTo, socket);
	}

	FContentClassBuilder& Tag(const TCHAR* name, const TCHAR* value);

	/** Makes the class known without loading it. Returns its path, "/Game/Test/BP_Miner.BP_Miner_C". */
	FString Declare();
	UClass* Load();

private:
	using FSetter = TFunction<void(UObject*)>;
	FContentClassBuilder& AddSetter(FSetter set);
	FContentClassBuilder& AddComponent(
		const TCHAR* name, const UClass* type, FSetter set, const TCHAR* attachTo, const TCHAR* socket);

	TUniquePtr<FContentDeclaration> Declaration;
};

/**
 * Takes declared or loaded content out again: its objects are dead at once and freed by the next collection. For tests.
 * Content from files stays declared.
 */
ENGINE_API void UnloadContent(const TCHAR* packageName);
