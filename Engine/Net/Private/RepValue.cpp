#include "RepValue.h"

#include "Engine/PackageMapClient.h"
#include "Templates/Casts.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructOps.h"

namespace
{
	/**
	 * Calls the function for each step. The steps for array elements are not visited separately, but passed together with the step of their
	 * array.
	 */
	template <typename Function>
	void ForEachStep(FRepSteps steps, Function function)
	{
		for (const FRepStep *step = steps.begin(), *end = steps.end(); step != end; step += 1 + step->NumInner)
		{
			function(*step, FRepSteps(step + 1, step->NumInner));
		}
	}

	/** Returns true if the elements contain only plain data, which fills the array's memory without gaps. */
	bool IsDense(const FRepStep& step, FRepSteps inner)
	{
		return inner.Num() == 1 && inner.GetData()->Kind == ERepStep::Bytes &&
			   int32(inner.GetData()->Size) == static_cast<const FArrayProperty*>(step.Property)->Inner->ElementSize;
	}

	/** Compares two blocks of memory. Handles common sizes without a function call, because most values are a single number. */
	FORCEINLINE bool IsSameMemory(const uint8* a, const uint8* b, uint32 size)
	{
		switch (size)
		{
		case 1:
			return *a == *b;
		case 4:
			return FMemory::Memcmp(a, b, 4) == 0;
		case 8:
			return FMemory::Memcmp(a, b, 8) == 0;
		default:
			return FMemory::Memcmp(a, b, size) == 0;
		}
	}

	UObject* GetObject(const uint8* value)
	{
		return *reinterpret_cast<UObject* const*>(value);
	}

	bool IsKnownArray(const FRepStep& step, FRepSteps inner, const uint8* value, const uint8* known)
	{
		const FArrayProperty* const property = static_cast<const FArrayProperty*>(step.Property);
		const FScriptArrayHelper array(property, value), knownArray(property, known);
		const int32 count = array.Num();
		if (count != knownArray.Num())
		{
			return false;
		}
		if (IsDense(step, inner))
		{
			return FMemory::Memcmp(array.GetRawPtr(), knownArray.GetRawPtr(), SIZE_T(count) * inner[0].Size) == 0;
		}
		for (int32 index = 0; index < count; ++index)
		{
			if (!UE::Net::IsKnown(inner, array.GetRawPtr(index), knownArray.GetRawPtr(index)))
			{
				return false;
			}
		}
		return true;
	}

	void KeepArray(const FRepStep& step, FRepSteps inner, const uint8* value, uint8* known)
	{
		const FArrayProperty* const property = static_cast<const FArrayProperty*>(step.Property);
		const FScriptArrayHelper array(property, value);
		FScriptArrayHelper knownArray(property, known);
		knownArray.Resize(array.Num());
		if (IsDense(step, inner))
		{
			FMemory::Memcpy(knownArray.GetRawPtr(), array.GetRawPtr(), SIZE_T(array.Num()) * inner[0].Size);
			return;
		}
		for (int32 index = 0; index < array.Num(); ++index)
		{
			UE::Net::Keep(inner, array.GetRawPtr(index), knownArray.GetRawPtr(index));
		}
	}

	void WriteArray(const FRepStep& step, FRepSteps inner, FNetBitWriter& out, uint8* value)
	{
		const FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), value);
		uint32 count = uint32(array.Num());
		out.SerializeIntPacked(count);
		if (IsDense(step, inner))
		{
			out.Serialize(array.GetRawPtr(), int64(count) * inner[0].Size);
			return;
		}
		for (uint32 index = 0; index < count; ++index)
		{
			UE::Net::Write(inner, out, array.GetRawPtr(int32(index)));
		}
	}
}

bool UE::Net::IsKnown(FRepSteps steps, const uint8* value, const uint8* known)
{
	for (const FRepStep *step = steps.begin(), *end = steps.end(); step != end; step += 1 + step->NumInner)
	{
		const uint8* const from = value + step->Offset;
		const uint8* const to = known + step->Offset;
		bool isKnown = false;
		switch (step->Kind)
		{
		case ERepStep::Bytes:
			isKnown = IsSameMemory(from, to, step->Size);
			break;
		case ERepStep::Bool:
			isKnown = ((*from ^ *to) & step->Mask) == 0;
			break;
		case ERepStep::WeakObject:
			isKnown = IsSameMemory(from, to, sizeof(FWeakObjectPtr));
			break;
		case ERepStep::Object:
		case ERepStep::Interface:
			isKnown = FWeakObjectPtr(GetObject(from)).HasSameIndexAndSerialNumber(*reinterpret_cast<const FWeakObjectPtr*>(to));
			break;
		case ERepStep::Property:
			isKnown = step->Property->Identical(from, to);
			break;
		case ERepStep::Array:
			isKnown = IsKnownArray(*step, FRepSteps(step + 1, step->NumInner), from, to);
			break;
		}
		if (!isKnown)
		{
			return false;
		}
	}
	return true;
}

void UE::Net::Keep(FRepSteps steps, const uint8* value, uint8* known)
{
	ForEachStep(steps,
		[=](const FRepStep& step, FRepSteps inner)
		{
			const uint8* const from = value + step.Offset;
			uint8* const to = known + step.Offset;
			switch (step.Kind)
			{
			case ERepStep::Bytes:
			case ERepStep::WeakObject:
				FMemory::Memcpy(to, from, step.Size);
				break;
			case ERepStep::Bool:
				*to = uint8((*to & ~step.Mask) | (*from & step.Mask));
				break;
			case ERepStep::Object:
			case ERepStep::Interface:
				*reinterpret_cast<FWeakObjectPtr*>(to) = FWeakObjectPtr(GetObject(from));
				break;
			case ERepStep::Property:
				step.Property->CopySingleValue(to, from);
				break;
			case ERepStep::Array:
				KeepArray(step, inner, from, to);
				break;
			}
		});
}

void UE::Net::Write(FRepSteps steps, FNetBitWriter& out, uint8* value)
{
	ForEachStep(steps,
		[&](const FRepStep& step, FRepSteps inner)
		{
			uint8* const from = value + step.Offset;
			switch (step.Kind)
			{
			case ERepStep::Bytes:
				out.Serialize(from, step.Size);
				break;
			case ERepStep::Bool:
				out.WriteBit(*from & step.Mask);
				break;
			case ERepStep::Object:
			case ERepStep::Interface:
			{
				UObject* object = GetObject(from);
				out << object;
				break;
			}
			case ERepStep::WeakObject:
				out << *reinterpret_cast<FWeakObjectPtr*>(from);
				break;
			case ERepStep::Property:
				step.Property->NetSerializeItem(out, out.PackageMap, from);
				break;
			case ERepStep::Array:
				WriteArray(step, inner, out, from);
				break;
			}
		});
}

void UE::Net::WriteElements(FRepSteps steps, FNetBitWriter& out, uint8* value, TConstArrayView<uint32> changedAt, uint32 since)
{
	const FRepStep& step = steps[0];
	const FRepSteps inner = steps.RightChop(1);
	const FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), value);
	uint32 count = uint32(array.Num());
	out.SerializeIntPacked(count);
	// Elements that were added since the last comparison are not in `changedAt` yet. They are always sent.
	const auto isWanted = [=](uint32 index) { return index >= uint32(changedAt.Num()) || changedAt[int32(index)] > since; };
	for (uint32 position = 0; position < count;)
	{
		uint32 first = position;
		while (first < count && !isWanted(first))
		{
			++first;
		}
		uint32 end = first;
		while (end < count && isWanted(end))
		{
			++end;
		}
		uint32 length = end - first, gap = first - position;
		out.SerializeIntPacked(length);
		if (length == 0)
		{
			break;
		}
		out.SerializeIntPacked(gap);
		if (IsDense(step, inner))
		{
			out.Serialize(array.GetRawPtr(int32(first)), int64(length) * inner[0].Size);
		}
		else
		{
			for (uint32 index = first; index < end; ++index)
			{
				Write(inner, out, array.GetRawPtr(int32(index)));
			}
		}
		position = end;
	}
}

void UE::Net::KeepElements(FRepSteps steps, const uint8* value, uint8* known, TArray<uint32>& changedAt, uint32 now)
{
	const FArrayProperty* const property = static_cast<const FArrayProperty*>(steps[0].Property);
	const FRepSteps inner = steps.RightChop(1);
	const FScriptArrayHelper array(property, value);
	FScriptArrayHelper knownArray(property, known);
	const int32 numKnown = FMath::Min(knownArray.Num(), array.Num());
	knownArray.Resize(array.Num());
	changedAt.SetNumZeroed(array.Num());
	for (int32 index = 0; index < array.Num(); ++index)
	{
		uint8* const knownElement = knownArray.GetRawPtr(index);
		const uint8* const element = array.GetRawPtr(index);
		if (index >= numKnown || !IsKnown(inner, element, knownElement))
		{
			Keep(inner, element, knownElement);
			changedAt[index] = now;
		}
	}
}

void UE::Net::ReportReferences(FRepSteps steps, uint8* known, FReferenceCollector& collector)
{
	ForEachStep(steps,
		[&](const FRepStep& step, FRepSteps inner)
		{
			if (step.Kind == ERepStep::Array)
			{
				const FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), known + step.Offset);
				for (int32 index = 0; index < array.Num(); ++index)
				{
					ReportReferences(inner, array.GetRawPtr(index), collector);
				}
			}
			else if (const FStructProperty* const structure = CastField<FStructProperty>(step.Property))
			{
				collector.AddPropertyReferences(structure->Struct, known + step.Offset);
			}
		});
}

const FRepMember* UE::Net::ReadMember(const FRepLayout& layout, FNetBitReader& in)
{
	uint32 number = 0;
	in.SerializeInt(number, uint32(layout.Members.Num()) + 1);
	if (in.IsError() || number == 0)
	{
		return nullptr;
	}
	const FRepMember& member = layout.Members[int32(number) - 1];
	if (!member.IsReplicated())
	{
		in.SetError();
		return nullptr;
	}
	return &member;
}

namespace
{
	class FStructSerializer final : public INetSerializeCB
	{
	public:
		void NetSerializeStruct(FNetDeltaSerializeInfo& info) override
		{
			const UScriptStruct* const type = CastChecked<UScriptStruct>(info.Struct);
			FArchive& archive = info.Reader ? static_cast<FArchive&>(*info.Reader) : *info.Writer;
			type->NetSerializeItem(archive, info.Map, info.Data);
		}
	};
}

FNetDeltaSerializeInfo UE::Net::MakeDeltaInfo(
	UPackageMap* map, UNetConnection* connection, UObject* object, const FRepMember& member)
{
	static FStructSerializer serializer;
	FNetDeltaSerializeInfo info;
	info.Map = map;
	info.Connection = connection;
	info.Object = object;
	info.Data = reinterpret_cast<uint8*>(object) + member.Offset;
	info.Struct = static_cast<const FStructProperty*>(member.Property)->Struct;
	info.NetSerializeCB = &serializer;
	return info;
}

bool UE::Net::SerializeDelta(FNetDeltaSerializeInfo& info)
{
	return static_cast<const UScriptStruct*>(info.Struct)->GetOps().NetDeltaSerialize(info, info.Data);
}

/** Returns true if values of this type can contain numbers with a fraction. Used to skip long arrays of other values. */
static bool MayContainFractions(const FProperty& property)
{
	const FNumericProperty* const number = CastField<FNumericProperty>(&property);
	return number ? number->IsFloatingPoint() : property.IsA<FStructProperty>() || property.IsA<FArrayProperty>();
}

void UE::Net::ReplaceInfinite(const FProperty& property, void* value)
{
	if (const FNumericProperty* const number = CastField<FNumericProperty>(&property))
	{
		// Doubles are places in cm or times in seconds, which never come near this limit. Floats only have to be finite, because FLT_MAX is a
		// usual value.
		const double largest = number->ElementSize == sizeof(float) ? 1e39 : 1e13;
		if (number->IsFloatingPoint() && !(FMath::Abs(number->GetFloatingPointPropertyValue(value)) < largest))
		{
			number->SetFloatingPointPropertyValue(value, 0.);
		}
	}
	else if (const FStructProperty* const structure = CastField<FStructProperty>(&property))
	{
		ReplaceInfinite(*structure->Struct, value);
	}
	else if (const FArrayProperty* const array = CastField<FArrayProperty>(&property))
	{
		const FScriptArrayHelper elements(array, value);
		for (int32 index = 0; index < elements.Num() && MayContainFractions(*array->Inner); ++index)
		{
			ReplaceInfinite(*array->Inner, elements.GetRawPtr(index));
		}
	}
}

void UE::Net::ReplaceInfinite(const UScriptStruct& type, void* value)
{
	for (TFieldIterator<FProperty> member(&type); member; ++member)
	{
		for (int32 index = 0; index < member->ArrayDim && MayContainFractions(**member); ++index)
		{
			ReplaceInfinite(**member, member->ContainerPtrToValuePtr<void>(value, index));
		}
	}
}

FRepReader::FRepReader(FNetBitReader& in, UPackageMapClient& map, const FRepLayout& layout, const FRepMember& member)
	: In(in), Map(map), Layout(layout), Member(member)
{
	Place.Member = uint16(&member - layout.Members.GetData());
}

void FRepReader::Read(uint8* value)
{
	if (Member.ArrayIndex == INDEX_NONE)
	{
		Read(Layout.GetSteps(Member), value);
	}
	else
	{
		ReadElements(value);
	}
}

bool FRepReader::HasRead(const FRepPlace& place) const
{
	return Member.ArrayIndex == INDEX_NONE || Runs.ContainsByPredicate([element = place.Elements[0]](FRepRun run)
												  { return element >= run.First && element < run.End; });
}

void FRepReader::Read(FRepSteps steps, uint8* value)
{
	ForEachStep(steps,
		[&](const FRepStep& step, FRepSteps inner)
		{
			uint8* const to = value + step.Offset;
			switch (step.Kind)
			{
			case ERepStep::Bytes:
				In.Serialize(to, step.Size);
				break;
			case ERepStep::Bool:
				static_cast<const FBoolProperty*>(step.Property)->SetPropertyValue(to, In.ReadBit() != 0);
				break;
			case ERepStep::Object:
			case ERepStep::WeakObject:
				static_cast<const FObjectPropertyBase*>(step.Property)->SetObjectPropertyValue(to, ReadObject(step));
				break;
			case ERepStep::Interface:
				static_cast<const FInterfaceProperty*>(step.Property)->SetObjectPropertyValue(to, ReadObject(step));
				break;
			case ERepStep::Property:
				step.Property->NetSerializeItem(In, &Map, to);
				break;
			case ERepStep::Array:
				ReadArray(step, inner, to);
				break;
			}
		});
}

UObject* FRepReader::ReadObject(const FRepStep& step)
{
	UObject* const object = Map.ReadObject(In, Place.Target);
	if (Place.Target.IsValid())
	{
		Place.Step = Layout.GetStepIndex(step);
		Places.Add(Place);
	}
	return object;
}

void FRepReader::ReadArray(const FRepStep& step, FRepSteps inner, uint8* value)
{
	const int32 elementSize = static_cast<const FArrayProperty*>(step.Property)->Inner->ElementSize;
	uint32 count = 0;
	In.SerializeIntPacked(count);
	if (In.AcceptCount(count, 0, elementSize))
	{
		FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), value);
		array.Resize(FMath::Min(array.Num(), int32(count)));
		ReadRun(step, inner, value, {0, int32(count)}, int32(count));
	}
}

void FRepReader::ReadElements(uint8* value)
{
	const FRepSteps steps = Layout.GetSteps(Member);
	const FRepStep& step = steps[0];
	const FRepSteps inner = steps.RightChop(1);
	uint32 count = 0;
	In.SerializeIntPacked(count);
	if (!In.AcceptCount(count, 0, static_cast<const FArrayProperty*>(step.Property)->Inner->ElementSize))
	{
		return;
	}
	FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), value);
	array.Resize(FMath::Min(array.Num(), int32(count)));
	for (uint32 position = 0; position < count && !In.IsError();)
	{
		uint32 length = 0, gap = 0;
		In.SerializeIntPacked(length);
		if (length == 0)
		{
			break;
		}
		In.SerializeIntPacked(gap);
		if (uint64(position) + gap + length > count)
		{
			In.SetError();
			return;
		}
		Runs.Add({int32(position + gap), int32(position + gap + length)});
		ReadRun(step, inner, value, Runs.Last(), int32(count));
		position += gap + length;
	}
	if (!In.IsError())
	{
		array.Resize(int32(count));
	}
}

void FRepReader::ReadRun(const FRepStep& step, FRepSteps inner, uint8* value, FRepRun run, int32 count)
{
	FScriptArrayHelper array(static_cast<const FArrayProperty*>(step.Property), value);
	const int32 elementSize = static_cast<const FArrayProperty*>(step.Property)->Inner->ElementSize;
	if (IsDense(step, inner) && In.AcceptCount(run.End - run.First, elementSize, elementSize))
	{
		array.Resize(FMath::Max(array.Num(), run.End));
		In.Serialize(array.GetRawPtr(run.First), int64(run.End - run.First) * elementSize);
		return;
	}
	const int32 depth = Place.Elements.Add(0);
	for (int32 index = run.First; index < run.End && !In.IsError(); ++index)
	{
		if (index >= array.Num())
		{
			// `count` comes from the sender and may be wrong. The array grows only as far as received data can fill it.
			array.Resize(index + int32(In.GetLoadStep(count - index, elementSize)));
		}
		Place.Elements[depth] = index;
		Read(inner, array.GetRawPtr(index));
	}
	Place.Elements.SetNum(depth);
}
