#include "JsonObjectConverter.h"

#include "Logging/LogMacros.h"
#include "Math/Math.h"
#include "Misc/Char.h"
#include "Serialization/JsonSerializer.h"
#include "UObject/Class.h"
#include "UObject/Property.h"
#include "UObject/PropertyValue.h"

namespace
{
	// Conversion from JSON

	bool ReadValue(const FProperty* property, void* target, const FJsonValue& value);

	bool ReadArray(const FArrayProperty* property, void* target, const FJsonValue::FArray& elements)
	{
		FScriptArrayHelper array(property, target);
		array.EmptyValues();
		array.Resize(elements.Num());
		bool done = true;
		for (int32 index = 0; index < elements.Num(); ++index)
		{
			done &= ReadValue(property->Inner, array.GetRawPtr(index), *elements[index]);
		}
		return done;
	}

	bool ReadSet(const FSetProperty* property, void* target, const FJsonValue::FArray& elements)
	{
		const FScriptSetHelper set(property, target);
		set.EmptyElements();
		for (const TSharedPtr<FJsonValue>& item : elements)
		{
			FPropertyValue element(property->ElementProp);
			if (!ReadValue(property->ElementProp, element.Get(), *item))
			{
				return false;
			}
			set.AddElement(element.Get());
		}
		return true;
	}

	bool ReadMap(const FMapProperty* property, void* target, const FJsonObject& fields)
	{
		const FScriptMapHelper map(property, target);
		map.EmptyValues();
		for (const auto& [name, field] : fields.Values)
		{
			FPropertyValue key(property->KeyProp);
			if (!ReadValue(property->KeyProp, key.Get(), FJsonValueString(name)) ||
				!ReadValue(property->ValueProp, map.FindOrAdd(key.Get()), *field))
			{
				return false;
			}
		}
		return true;
	}

	/** Sets a numeric property. Returns false if the number is outside the range of the property's type. */
	bool ReadNumber(const FNumericProperty* property, void* target, double number)
	{
		if (property->IsFloatingPoint())
		{
			property->SetFloatingPointPropertyValue(target, number);
			return true;
		}
		constexpr double limit = 9.2e18;
		if (FMath::Abs(number) > limit)
		{
			return false;
		}
		property->SetIntPropertyValue(target, int64(number));
		return property->GetSignedIntPropertyValue(target) == int64(number);
	}

	bool ReadValue(const FProperty* property, void* target, const FJsonValue& value)
	{
		const FJsonValue::FArray* const array = value.GetArray();
		const TSharedPtr<FJsonObject> object = value.GetObject();
		if (const FArrayProperty* const arrayProperty = CastField<FArrayProperty>(property))
		{
			return array && ReadArray(arrayProperty, target, *array);
		}
		if (const FSetProperty* const set = CastField<FSetProperty>(property))
		{
			return array && ReadSet(set, target, *array);
		}
		if (const FMapProperty* const map = CastField<FMapProperty>(property))
		{
			return object && ReadMap(map, target, *object);
		}
		if (const FStructProperty* const structProperty = CastField<FStructProperty>(property); structProperty && object)
		{
			return FJsonObjectConverter::JsonObjectToUStruct(*object, structProperty->Struct, target);
		}
		if (property->IsA<FObjectPropertyBase>())
		{
			return false;
		}
		if (FString text; value.TryGetString(text))
		{
			if (const FStrProperty* const string = CastField<FStrProperty>(property))
			{
				string->SetPropertyValue(target, text);
				return true;
			}
			const TCHAR* const end = property->ImportText(*text, target, nullptr, PPF_None);
			return end && !*end;
		}
		if (bool flag; value.TryGetBool(flag))
		{
			const FBoolProperty* const boolean = CastField<FBoolProperty>(property);
			if (boolean)
			{
				boolean->SetPropertyValue(target, flag);
			}
			return boolean != nullptr;
		}
		if (double number; value.TryGetNumber(number))
		{
			const FEnumProperty* const enumProperty = CastField<FEnumProperty>(property);
			const FNumericProperty* const numeric =
				enumProperty ? enumProperty->GetUnderlyingProperty() : CastField<FNumericProperty>(property);
			return numeric && ReadNumber(numeric, target, number);
		}
		return false;
	}

	// Conversion to JSON

	TSharedPtr<FJsonValue> WriteValue(const FProperty* property, const void* value)
	{
		if (const FBoolProperty* const boolean = CastField<FBoolProperty>(property))
		{
			return MakeShared<FJsonValueBoolean>(boolean->GetPropertyValue(value));
		}
		if (const FByteProperty* const byte = CastField<FByteProperty>(property); byte && byte->Enum)
		{
			return MakeShared<FJsonValueString>(byte->Enum->GetNameStringByValue(*static_cast<const uint8*>(value)));
		}
		if (const FNumericProperty* const numeric = CastField<FNumericProperty>(property))
		{
			return MakeShared<FJsonValueNumber>(numeric->IsFloatingPoint() ? numeric->GetFloatingPointPropertyValue(value)
																		   : double(numeric->GetSignedIntPropertyValue(value)));
		}
		if (const FStrProperty* const string = CastField<FStrProperty>(property))
		{
			return MakeShared<FJsonValueString>(string->GetPropertyValue(value));
		}
		if (const FStructProperty* const structProperty = CastField<FStructProperty>(property))
		{
			return MakeShared<FJsonValueObject>(FJsonObjectConverter::UStructToJsonObject(structProperty->Struct, value));
		}
		if (const FArrayProperty* const arrayProperty = CastField<FArrayProperty>(property))
		{
			const FScriptArrayHelper array(arrayProperty, value);
			FJsonValue::FArray elements;
			for (int32 index = 0; index < array.Num(); ++index)
			{
				elements.Add(WriteValue(arrayProperty->Inner, array.GetRawPtr(index)));
			}
			return MakeShared<FJsonValueArray>(MoveTemp(elements));
		}
		if (const FSetProperty* const setProperty = CastField<FSetProperty>(property))
		{
			const FScriptSetHelper set(setProperty, value);
			FJsonValue::FArray elements;
			for (int32 index = 0; index < set.GetMaxIndex(); ++index)
			{
				if (set.IsValidIndex(index))
				{
					elements.Add(WriteValue(setProperty->ElementProp, set.GetElementPtr(index)));
				}
			}
			return MakeShared<FJsonValueArray>(MoveTemp(elements));
		}
		if (const FMapProperty* const mapProperty = CastField<FMapProperty>(property))
		{
			const FScriptMapHelper map(mapProperty, value);
			const TSharedPtr<FJsonObject> fields = MakeShared<FJsonObject>();
			for (int32 index = 0; index < map.GetMaxIndex(); ++index)
			{
				if (map.IsValidIndex(index))
				{
					FString key;
					mapProperty->KeyProp->ExportTextItem(key, map.GetKeyPtr(index), nullptr, nullptr, PPF_None);
					fields->SetField(key, WriteValue(mapProperty->ValueProp, map.GetValuePtr(index)));
				}
			}
			return MakeShared<FJsonValueObject>(fields);
		}
		FString text;
		property->ExportTextItem(text, value, nullptr, nullptr, PPF_None);
		return MakeShared<FJsonValueString>(text);
	}
}

bool FJsonObjectConverter::JsonObjectToUStruct(const FJsonObject& object, const UScriptStruct* type, void* out)
{
	for (const FProperty* property : TFieldIterator<FProperty>(type))
	{
		const TSharedPtr<FJsonValue> value = object.TryGetField(property->GetAuthoredName());
		if (value && !value->IsNull() && !ReadValue(property, property->ContainerPtrToValuePtr<void>(out), *value))
		{
			return false;
		}
	}
	return true;
}

TSharedRef<FJsonObject> FJsonObjectConverter::UStructToJsonObject(const UScriptStruct* type, const void* value)
{
	const TSharedRef<FJsonObject> object = MakeShared<FJsonObject>();
	for (const FProperty* property : TFieldIterator<FProperty>(type))
	{
		if (!property->IsA<FObjectPropertyBase>())
		{
			object->SetField(StandardizeCase(property->GetAuthoredName()),
				WriteValue(property, property->ContainerPtrToValuePtr<void>(value)));
		}
	}
	return object;
}

FString FJsonObjectConverter::StandardizeCase(const FString& name)
{
	FString result = name.Replace(TEXT("ID"), TEXT("Id"), ESearchCase::CaseSensitive);
	if (!result.IsEmpty())
	{
		result[0] = FChar::ToLower(result[0]);
	}
	return result;
}

bool FJsonObjectConverter::ReadText(const FString& text, const UScriptStruct* type, void* out)
{
	TSharedPtr<FJsonObject> object;
	if (!FJsonSerializer::Deserialize(TJsonReaderFactory<>::Create(text), object))
	{
		UE_LOG(LogJson, Warning, TEXT("JsonObjectStringToUStruct - Unable to parse json=[%s]"), *text);
		return false;
	}
	if (!JsonObjectToUStruct(*object, type, out))
	{
		UE_LOG(LogJson, Warning, TEXT("JsonObjectStringToUStruct - Unable to deserialize. json=[%s]"), *text);
		return false;
	}
	return true;
}

FString FJsonObjectConverter::WriteText(const UScriptStruct* type, const void* value)
{
	FString text;
	FJsonSerializer::Serialize(UStructToJsonObject(type, value), TJsonWriterFactory<>::Create(&text));
	return text;
}
