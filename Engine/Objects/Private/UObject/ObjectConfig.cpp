#include "UObject/ObjectConfig.h"
#include "Logging/LogMacros.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/OutputDeviceRedirector.h"
#include "UObject/StructLayout.h"

// The members of a class are in a section whose name is the path of the class, for example "/Script/Varnholt.QPRailroadTickSettings". Keys
// are the names of members as in the source code. Each element of a fixed array has its own key, "Name[2]". A dynamic array has one line
// for each element, or a single line for all elements: "(1,2,3)".

namespace
{
	/** Returns the section in which the property is stored. Content classes use the section of their native parent. */
	FString GetSection(const FProperty* property, const UObject* object)
	{
		const bool isGlobal = property->HasAnyPropertyFlags(CPF_GlobalConfig);
		return (isGlobal ? property->GetOwnerClass() : GetParentNativeClass(object->GetClass()))->GetPathName();
	}

	FString GetKey(const FProperty* property, int32 element)
	{
		return property->ArrayDim == 1 ? property->GetAuthoredName()
									   : FString::Printf(TEXT("%s[%d]"), *property->GetAuthoredName(), element);
	}

	bool ImportValue(const FProperty* property, const FString& text, void* value, UObject* owner)
	{
		const TCHAR* const end = property->ImportText(*text, value, owner, PPF_Config, GLog);
		return end && !*end;
	}

	/** Returns true if the text contains the whole array, and false if it contains a single element. */
	bool IsWholeArray(const FArrayProperty* array, const FString& text)
	{
		const bool elementHasBrackets = array->Inner->IsA<FStructProperty>();
		return text == TEXT("()") || text.StartsWith(elementHasBrackets ? TEXT("((") : TEXT("("));
	}

	/** Skips elements that cannot be parsed, and returns the text of the last skipped one. Null if all were parsed. */
	const FString* ImportElements(const FArrayProperty* property, const TArray<FString>& texts, void* value, UObject* owner)
	{
		const FString* unreadable = nullptr;
		FScriptArrayHelper array(property, value);
		array.EmptyValues(texts.Num());
		for (const FString& text : texts)
		{
			const int32 index = array.AddValue();
			if (!ImportValue(property->Inner, text, array.GetRawPtr(index), owner))
			{
				array.RemoveValues(index);
				unreadable = &text;
			}
		}
		return unreadable;
	}
}

void LoadConfigValues(UObject* object)
{
	const UClass* const type = object->GetClass();
	if (!type->HasAnyClassFlags(CLASS_Config))
	{
		return;
	}
	const FString file = type->ClassConfigName.ToString();
	for (const FProperty* const property : FStructLayout::Get(type).Configured)
	{
		const FString section = GetSection(property, object);
		for (int32 element = 0; element < property->ArrayDim; ++element)
		{
			const FString key = GetKey(property, element);
			TArray<FString> texts;
			if (GConfig->GetArray(*section, *key, texts, file) == 0)
			{
				continue;
			}
			void* const value = property->ContainerPtrToValuePtr<void>(object, element);
			const FArrayProperty* const array = CastField<FArrayProperty>(property);
			const FString* unreadable = nullptr;
			if (array && !(texts.Num() == 1 && IsWholeArray(array, texts[0])))
			{
				unreadable = ImportElements(array, texts, value, object);
			}
			else if (!ImportValue(property, texts.Last(), value, object))
			{
				unreadable = &texts.Last();
			}
			if (unreadable)
			{
				UE_LOG(LogConfig, Warning, TEXT("%s, [%s]: cannot read %s=%s. A value of the type %s is expected"), *file,
					*section, *key, **unreadable, *(array ? array->Inner : property)->GetCPPType());
				// Stores a copy of the invalid value. The original is overwritten when the object is saved the next time.
				GConfig->SetString(TEXT("Unreadable"), *key, *FString(*unreadable), file);
			}
		}
	}
}

void UObject::ReloadConfig()
{
	LoadConfigValues(this);
}

void UObject::SaveConfig(uint64 flags)
{
	const UClass* const type = GetClass();
	const FString file = type->ClassConfigName.ToString();
	for (const FProperty* const property : FStructLayout::Get(type).Configured)
	{
		if (!property->HasAnyPropertyFlags(flags))
		{
			continue;
		}
		const FString section = GetSection(property, this);
		for (int32 element = 0; element < property->ArrayDim; ++element)
		{
			const void* const value = property->ContainerPtrToValuePtr<void>(this, element);
			const FString key = GetKey(property, element);
			if (const FArrayProperty* const arrayProperty = CastField<FArrayProperty>(property))
			{
				const FScriptArrayHelper array(arrayProperty, value);
				TArray<FString> texts;
				for (int32 index = 0; index < array.Num(); ++index)
				{
					arrayProperty->Inner->ExportTextItem(
						texts.AddDefaulted_GetRef(), array.GetRawPtr(index), nullptr, this, PPF_Config);
				}
				if (texts.IsEmpty())
				{
					// Saves an empty array as "()". Without a line in the file, loading would keep the default elements.
					texts.Add(TEXT("()"));
				}
				GConfig->SetArray(*section, *key, texts, file);
			}
			else
			{
				FString text;
				property->ExportTextItem(text, value, nullptr, this, PPF_Config);
				GConfig->SetString(*section, *key, *text, file);
			}
		}
	}
	GConfig->Flush(false, file);
}
