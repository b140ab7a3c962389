#include "Misc/ScopeLock.h"
#include "Modules/ModuleManager.h"
#include "UObject/Object.h"
#include "UObject/TypeBuilder.h"

// Types of all loaded libraries, and the root class UObject

namespace
{
	void ConstructObject(const FObjectInitializer& initializer)
	{
		::new (initializer.GetObj()) UObject(initializer);
	}

	constexpr FClassTable ObjectTable = {"/Script/Engine", "Object", CLASS_Native | CLASS_Abstract, sizeof(UObject),
		alignof(UObject), nullptr, nullptr, nullptr, ConstructObject, &UObject::AddReferencedObjects};

	/** Linked list of all loaded libraries with their types, in the order in which they were loaded. */
	FReflectedTypes* FirstTypes;
	FReflectedTypes** LastTypes = &FirstTypes;

	/** Calls ProcessNewlyLoadedUObjects for each loaded module, before the module's own code runs. */
	const FDelegateHandle LibraryLoaded = FModuleManager::Get().OnLibraryLoaded().AddStatic(&ProcessNewlyLoadedUObjects);
}

DLLEXPORT FReflectedClass Reflected_UObject{&ObjectTable};

UClass* UObject::StaticClass()
{
	return Reflected_UObject.Get();
}

FReflectedTypes::FReflectedTypes(FReflectedClass* const* classes, FReflectedStruct* const* structs, FReflectedEnum* const* enums)
	: Classes(classes), Structs(structs), Enums(enums)
{
	*LastTypes = this;
	LastTypes = &Next;
}

void ProcessNewlyLoadedUObjects()
{
	static FReflectedTypes** next = &FirstTypes;
	FReflectedTypes* const first = *next;
	{
		const FScopeLock lock(&FTypeBuilder::GetLock());
		const auto beginAll = [](auto* const* types)
		{
			for (; *types; ++types)
			{
				FTypeBuilder::Begin(**types);
			}
		};
		for (; *next; next = &(*next)->Next)
		{
			beginAll((*next)->Enums);
			beginAll((*next)->Structs);
			beginAll((*next)->Classes);
		}
		FTypeBuilder::Finish();
	}

	// Creates the default objects last, because their constructors may use any type.
	for (const FReflectedTypes* types = first; types; types = types->Next)
	{
		for (FReflectedClass* const* type = types->Classes; *type; ++type)
		{
			(*type)->Get()->GetDefaultObject();
		}
	}
}
