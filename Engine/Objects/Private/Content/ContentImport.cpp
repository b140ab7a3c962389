#include "Content/ContentLoader.h"
#include "Content/ContentNames.h"
#include "Content/ContentValue.h"
#include "Internationalization/Text.h"
#include "Misc/OutputDevice.h"
#include "Misc/Suggestion.h"
#include "Templates/Casts.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Property.h"
#include "UObject/SoftObjectPtr.h"

// Sets properties to values from content files. Content/README.md describes the format for content authors.

namespace
{
	using EKind = FContentValue::EKind;

	/** Sets properties to values from a content file. Adds errors to `errors`, and creates new objects inside `owner`. */
	class FImporter
	{
	public:
		FImporter(UObject* owner, FContentErrors& errors) : Owner(owner), Errors(errors) {}

		bool Import(const FProperty* property, void* target, const FContentValue& value)
		{
			if (const FArrayProperty* const array = CastField<FArrayProperty>(property))
			{
				return value.GetKind() == EKind::String ? ImportText(property, target, value) : ImportArray(array, target, value);
			}
			if (const FSetProperty* const set = CastField<FSetProperty>(property))
			{
				return value.GetKind() == EKind::String ? ImportText(property, target, value) : ImportSet(set, target, value);
			}
			if (const FMapProperty* const map = CastField<FMapProperty>(property))
			{
				return value.GetKind() == EKind::String ? ImportText(property, target, value) : ImportMap(map, target, value);
			}
			if (const FStructProperty* const structProperty = CastField<FStructProperty>(property))
			{
				return value.IsObject() || value.IsArray() ? ImportStruct(structProperty->Struct, target, value)
														   : ImportText(property, target, value);
			}
			if (const FObjectPropertyBase* const object = CastField<FObjectPropertyBase>(property))
			{
				return ImportReference(object, target, value);
			}
			if (const FStrProperty* const string = CastField<FStrProperty>(property); string && value.GetKind() == EKind::String)
			{
				string->SetPropertyValue(target, value.GetText());
				return true;
			}
			if (const FNameProperty* const name = CastField<FNameProperty>(property); name && value.GetKind() == EKind::String)
			{
				name->SetPropertyValue(target, FName(*value.GetText()));
				return true;
			}
			if (const FTextProperty* const text = CastField<FTextProperty>(property); text && value.GetKind() == EKind::String)
			{
				// Sets only plain text here. Texts with a key and texts from string tables are left to ImportText.
				const FString& source = value.GetText();
				if (!source.StartsWith(TEXT("LOCTABLE(")) && !source.StartsWith(TEXT("NSLOCTEXT(")))
				{
					text->SetPropertyValue(target, FText::FromString(source));
					return true;
				}
			}
			return ImportText(property, target, value);
		}

		void ImportMembers(
			const UStruct* type, void* container, const FContentValue& value, TConstArrayView<const TCHAR*> reserved)
		{
			for (const FContentValue& member : value.GetElements())
			{
				if (reserved.ContainsByPredicate([&](const TCHAR* word) { return member.GetKey().Equals(word); }))
				{
					continue;
				}
				const FProperty* const property = type->FindPropertyByName(FName(*member.GetKey(), FNAME_Find));
				if (!property)
				{
					TArray<FString> names;
					for (TFieldIterator<FProperty> known(type); known; ++known)
					{
						names.Add(known->GetAuthoredName());
					}
					Errors.Add(member, FString::Printf(TEXT("%s has no member named \"%s\"%s"), *type->GetName(),
										   *member.GetKey(), *SuggestName(member.GetKey(), names)));
				}
				else if (property->ArrayDim > 1)
				{
					ImportFixedArray(property, container, member);
				}
				else
				{
					Import(property, property->ContainerPtrToValuePtr<void>(container), member);
				}
			}
		}

	private:
		bool Refuse(const FProperty* property, const FContentValue& value, const TCHAR* wanted)
		{
			Errors.Add(value, FString::Printf(TEXT("%s: %s"), *property->GetAuthoredName(), wanted));
			return false;
		}

		bool ImportText(const FProperty* property, void* target, const FContentValue& value)
		{
			if (value.IsArray() || value.IsObject() || value.GetKind() == EKind::Null)
			{
				return Refuse(property, value,
					*FString::Printf(TEXT("a single value of the type %s is expected"), *property->GetCPPType()));
			}
			const TCHAR* const end = property->ImportText(*value.GetText(), target, Owner, PPF_None);
			if (!end || *end)
			{
				return Refuse(property, value,
					*FString::Printf(
						TEXT("\"%s\" is not a valid value of the type %s"), *value.GetText(), *property->GetCPPType()));
			}
			return true;
		}

		/** Sets elements of a fixed array `T m[N]`. `value` is a list, which may be shorter, or an object with index keys. */
		void ImportFixedArray(const FProperty* property, void* container, const FContentValue& value)
		{
			int32 next = 0;
			for (const FContentValue& element : value.GetElements())
			{
				const int32 index = value.IsObject() ? FCString::Atoi(*element.GetKey()) : next++;
				if (index < 0 || index >= property->ArrayDim)
				{
					Refuse(property, element, *FString::Printf(TEXT("there are only %d elements"), property->ArrayDim));
					return;
				}
				Import(property, property->ContainerPtrToValuePtr<void>(container, index), element);
			}
			if (!value.IsArray() && !value.IsObject())
			{
				Refuse(property, value, TEXT("a list is expected"));
			}
		}

		bool ImportArray(const FArrayProperty* property, void* target, const FContentValue& value)
		{
			if (!value.IsArray())
			{
				return Refuse(property, value, TEXT("a list is expected"));
			}
			FScriptArrayHelper array(property, target);
			array.EmptyValues(value.GetElements().Num());
			bool done = true;
			for (const FContentValue& element : value.GetElements())
			{
				const int32 index = array.AddValue();
				if (!Import(property->Inner, array.GetRawPtr(index), element))
				{
					array.RemoveValues(index);
					done = false;
				}
			}
			return done;
		}

		bool ImportSet(const FSetProperty* property, void* target, const FContentValue& value)
		{
			if (!value.IsArray())
			{
				return Refuse(property, value, TEXT("a list is expected"));
			}
			const FScriptSetHelper set(property, target);
			set.EmptyElements();
			FTemporary element(property->ElementProp);
			bool done = true;
			for (const FContentValue& item : value.GetElements())
			{
				element.Renew();
				if (Import(property->ElementProp, element.Memory, item))
				{
					set.AddElement(element.Memory);
				}
				else
				{
					done = false;
				}
			}
			return done;
		}

		/** Sets a map. The value is {"key": value}. A list [[key, value]] is accepted, too, because keys can be structs. */
		bool ImportMap(const FMapProperty* property, void* target, const FContentValue& value)
		{
			if (!value.IsObject() && !value.IsArray())
			{
				return Refuse(property, value, TEXT("keys with their values are expected"));
			}
			const FScriptMapHelper map(property, target);
			map.EmptyValues();
			FTemporary key(property->KeyProp);
			FTemporary mapped(property->ValueProp);
			bool done = true;
			for (const FContentValue& item : value.GetElements())
			{
				key.Renew();
				mapped.Renew();
				const bool isPair = value.IsObject() || (item.IsArray() && item.GetElements().Num() == 2);
				const FContentValue keyText(EKind::String, item.GetKey(), item.GetLine());
				const FContentValue& itemKey = !isPair || value.IsObject() ? keyText : item.GetElements()[0];
				const FContentValue& itemValue = !isPair || value.IsObject() ? item : item.GetElements()[1];
				if (!isPair)
				{
					done = Refuse(property, item, TEXT("a key with its value is expected"));
				}
				else if (Import(property->KeyProp, key.Memory, itemKey) && Import(property->ValueProp, mapped.Memory, itemValue))
				{
					map.AddPair(key.Memory, mapped.Memory);
				}
				else
				{
					done = false;
				}
			}
			return done;
		}

		/** Sets a struct. {"X": 1} changes only the named members. [1, 2, 3] sets the members in order. */
		bool ImportStruct(const UScriptStruct* type, void* target, const FContentValue& value)
		{
			if (value.IsObject())
			{
				ImportMembers(type, target, value, {});
				return true;
			}
			TFieldIterator<FProperty> member(type);
			for (const FContentValue& element : value.GetElements())
			{
				if (!member)
				{
					Errors.Add(element, FString::Printf(TEXT("%s has fewer members"), *type->GetName()));
					return false;
				}
				Import(*member, member->ContainerPtrToValuePtr<void>(target), element);
				++member;
			}
			return true;
		}

		/** Finds an object by name: first next to `Owner`, then next to its outer, and so on. */
		UObject* FindNeighbour(const FObjectPropertyBase* property, const TCHAR* name) const
		{
			UObject* found = nullptr;
			const bool isSoft = property->IsA<FSoftObjectProperty>() && !property->IsA<FSoftClassProperty>();
			if (isSoft || (property->IsA<FObjectProperty>() && !property->IsA<FClassProperty>()))
			{
				for (UObject* place = Owner->GetOuter(); !found && place && place->GetOuter(); place = place->GetOuter())
				{
					found = StaticFindObjectFast(property->PropertyClass, place, FName(name));
				}
			}
			return found;
		}

		bool ImportReference(const FObjectPropertyBase* property, void* target, const FContentValue& value)
		{
			if (value.IsObject())
			{
				return ImportInstance(property, target, value);
			}
			if (value.GetKind() == EKind::Null)
			{
				property->ClearValue(target);
				return true;
			}
			if (value.GetKind() != EKind::String)
			{
				return Refuse(property, value, TEXT("a name or path is expected"));
			}

			if (UObject* const neighbour = FindNeighbour(property, *value.GetText()))
			{
				property->SetObjectPropertyValue(target, neighbour);
				return true;
			}
			const FClassProperty* const classProperty = CastField<FClassProperty>(property);
			const bool wantsClass = classProperty || property->IsA<FSoftClassProperty>();
			FString problem;
			const FSoftObjectPath path = FContentNames::Resolve(value.GetText(), wantsClass, problem);
			if (!problem.IsEmpty())
			{
				return Refuse(property, value, *problem);
			}
			if (property->IsA<FSoftObjectProperty>())
			{
				*static_cast<FSoftObjectPtr*>(target) = path;
				return true;
			}
			UObject* const object = FContentLoader::LoadReference(path);
			if (!object)
			{
				return Refuse(property, value, *FContentLoader::ExplainMissing(path, wantsClass));
			}
			if (!property->IsAllowed(object))
			{
				return Refuse(property, value,
					*FString::Printf(TEXT("%s is not a %s"), *path.ToString(),
						*(classProperty ? classProperty->MetaClass : property->PropertyClass)->GetName()));
			}
			property->SetObjectPropertyValue(target, object);
			return true;
		}

		/** Sets the members of the referenced object. First creates it if `Owner` contains none, or if `value` names a class. */
		bool ImportInstance(const FObjectPropertyBase* property, void* target, const FContentValue& value)
		{
			UObject* object = property->GetObjectPropertyValue(target);
			const FContentValue* const className = value.Find(TEXT("class"));
			if (className || !object || !object->IsIn(Owner))
			{
				UClass* type = property->PropertyClass;
				if (className)
				{
					FString problem;
					const FSoftObjectPath path = FContentNames::Resolve(className->GetText(), true, problem);
					type = Cast<UClass>(FContentLoader::LoadReference(path));
					if (!problem.IsEmpty())
					{
						return Refuse(property, *className, *problem);
					}
					if (!type || !type->IsChildOf(property->PropertyClass))
					{
						return Refuse(property, *className,
							*FString::Printf(TEXT("\"%s\" is not a class derived from %s"), *className->GetText(),
								*property->PropertyClass->GetName()));
					}
				}
				if (type->HasAnyClassFlags(CLASS_Abstract))
				{
					return Refuse(property, value,
						*FString::Printf(TEXT("%s is abstract. Use a class that is derived from it"), *type->GetName()));
				}
				// The object must get the same name at each loading, because other content may refer to it.
				const FContentValue* const ownName = value.Find(TEXT("objectName"));
				FName name = ownName ? FName(*ownName->GetText()) : FName(type->GetFName(), NAME_EXTERNAL_TO_INTERNAL(0));
				for (int32 number = 1; StaticFindObjectFast(nullptr, Owner, name); ++number)
				{
					name = FName(name, NAME_EXTERNAL_TO_INTERNAL(number));
				}
				object = NewObject<UObject>(Owner, type, name, Owner->GetFlags() & RF_WasLoaded);
				property->SetObjectPropertyValue(target, object);
			}
			static const TCHAR* const reserved[] = {TEXT("class"), TEXT("objectName")};
			ImportContentMembers(object, value, Errors, reserved);
			return true;
		}

		/** Stores a temporary value of the same type as the given property. */
		struct FTemporary
		{
			explicit FTemporary(const FProperty* property)
				: Property(property), Memory(FMemory::Malloc(property->ElementSize, property->GetMinAlignment()))
			{
				Property->InitializeValue(Memory);
			}
			~FTemporary()
			{
				Property->DestroyValue(Memory);
				FMemory::Free(Memory);
			}
			void Renew()
			{
				Property->DestroyValue(Memory);
				Property->InitializeValue(Memory);
			}

			const FProperty* const Property;
			void* const Memory;
		};

		UObject* Owner;
		FContentErrors& Errors;
	};
}

bool ImportContentValue(
	const FProperty* property, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors)
{
	return FImporter(owner, errors).Import(property, target, value);
}

void ImportContentMembers(
	UObject* object, const FContentValue& value, FContentErrors& errors, TConstArrayView<const TCHAR*> reserved)
{
	FImporter(object, errors).ImportMembers(object->GetClass(), object, value, reserved);
}

void ImportContentMembers(
	const UScriptStruct* type, void* target, UObject* owner, const FContentValue& value, FContentErrors& errors)
{
	FImporter(owner, errors).ImportMembers(type, target, value, {});
}
