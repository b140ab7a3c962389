#pragma once

#include "UObject/StructLayout.h"

/**
 * Passes each strong reference in a value to a visitor, which may clear it:
 *
 *   void Visit(UObject*& object);                                a reference that is not null and keeps its address
 *   bool VisitKey(UObject*& object);                             a reference inside a set or map; returns true if it was changed
 *   void Report(const FReferencePlace& place, void* value);      a struct that reports further references itself
 */
template <bool InKey = false, typename Visitor>
bool WalkReferences(const FReferenceMap& map, uint8* value, Visitor& visitor)
{
	bool changed = false;
	for (const FReferencePlace& place : map.Places)
	{
		uint8* at = value + place.Offset;
		for (int32 element = 0; element < place.Count; ++element, at += place.Stride)
		{
			switch (place.Kind)
			{
			case EReferenceKind::Object:
			case EReferenceKind::Interface:
				if (UObject*& object = *reinterpret_cast<UObject**>(at))
				{
					if constexpr (InKey)
					{
						changed |= visitor.VisitKey(object);
					}
					else
					{
						visitor.Visit(object);
					}
				}
				break;
			case EReferenceKind::Array:
			{
				const FArrayProperty* const property = static_cast<const FArrayProperty*>(place.Property);
				const FScriptArrayHelper array(property, at);
				uint8* item = array.GetRawPtr();
				for (int32 count = array.Num(); count > 0; --count, item += property->Inner->ElementSize)
				{
					changed |= WalkReferences<InKey>(*place.Inner[0], item, visitor);
				}
				break;
			}
			case EReferenceKind::Set:
			{
				const FScriptSetHelper set(static_cast<const FSetProperty*>(place.Property), at);
				bool keysChanged = false;
				for (int32 index = 0, end = set.GetMaxIndex(); index < end; ++index)
				{
					if (uint8* const item = set.GetElementPtr(index))
					{
						keysChanged |= WalkReferences<true>(*place.Inner[0], item, visitor);
					}
				}
				if (keysChanged)
				{
					set.Rehash();
				}
				changed |= keysChanged;
				break;
			}
			case EReferenceKind::Map:
			{
				const FScriptMapHelper pairs(static_cast<const FMapProperty*>(place.Property), at);
				bool keysChanged = false;
				for (int32 index = 0, end = pairs.GetMaxIndex(); index < end; ++index)
				{
					if (!pairs.IsValidIndex(index))
					{
						continue;
					}
					if (place.Inner[0])
					{
						keysChanged |= WalkReferences<true>(*place.Inner[0], pairs.GetKeyPtr(index), visitor);
					}
					// `true` selects VisitKey instead of Visit. Visit needs references that keep their address, but Rehash moves the
					// values.
					if (place.Inner[1])
					{
						changed |= WalkReferences<true>(*place.Inner[1], pairs.GetValuePtr(index), visitor);
					}
				}
				if (keysChanged)
				{
					pairs.Rehash();
				}
				changed |= keysChanged;
				break;
			}
			case EReferenceKind::Reporter:
				visitor.Report(place, at);
				break;
			default:
				break;
			}
		}
	}
	return changed;
}
