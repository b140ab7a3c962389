#include "UObject/ReferenceCollector.h"
#include "Serialization/Archive.h"
#include "Templates/Casts.h"
#include "UObject/ReferenceWalk.h"
#include "UObject/SoftObjectPtr.h"
#include "UObject/StructOps.h"

namespace
{
	/** Archive that passes all references in a serialized value to a collector. Other data is ignored and does not change. */
	class FReferenceArchive final : public FArchive
	{
	public:
		explicit FReferenceArchive(FReferenceCollector& collector) : Collector(collector) {}

		using FArchive::operator<<;
		FArchive& operator<<(UObject*& value) override
		{
			Collector.AddReferencedObject(value);
			return *this;
		}
		FArchive& operator<<(FObjectPtr& value) override { return *this << reinterpret_cast<UObject*&>(value); }

	private:
		FReferenceCollector& Collector;
	};

	/** Passes the references of a value to a collector. */
	struct FCollectorVisitor
	{
		FReferenceCollector& Collector;

		void Visit(UObject*& object) { Collector.AddReferencedObject(object); }
		bool VisitKey(UObject*& object)
		{
			const UObject* const old = object;
			Collector.AddReferencedObject(object);
			return object != old;
		}
		void Report(const FReferencePlace& place, void* value)
		{
			static_cast<const FStructProperty*>(place.Property)->Struct->GetOps().AddStructReferencedObjects(value, Collector);
		}
	};
}

FReferenceCollector::~FReferenceCollector()
{
	delete ReferenceArchive;
}

FArchive& FReferenceCollector::GetReferenceArchive()
{
	if (!ReferenceArchive)
	{
		ReferenceArchive = new FReferenceArchive(*this);
	}
	return *ReferenceArchive;
}

void FReferenceCollector::AddPropertyReferences(const UStruct* type, void* value)
{
	FCollectorVisitor visitor{*this};
	WalkReferences(FStructLayout::Get(type).Strong, static_cast<uint8*>(value), visitor);
	if (const UScriptStruct* const structType = Cast<UScriptStruct>(type))
	{
		if (const auto report = structType->GetOps().AddStructReferencedObjects)
		{
			report(value, *this);
		}
	}
}

void FReferenceFinder::FindReferences(UObject* object)
{
	AddPropertyReferences(object->GetClass(), object);
	object->GetClass()->ClassAddReferencedObjects(object, *this);
}

void FReferenceFinder::HandleObjectReference(UObject*& object)
{
	constexpr int32 longList = 32;
	if (Found.Num() < longList)
	{
		Found.AddUnique(object);
		return;
	}
	if (Known.IsEmpty())
	{
		Known.Append(Found);
	}
	bool isKnown = false;
	Known.Add(object, &isKnown);
	if (!isKnown)
	{
		Found.Add(object);
	}
}
