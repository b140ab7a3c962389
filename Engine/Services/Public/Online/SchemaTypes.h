#pragma once

#include "CoreMinimal.h"
#include "Misc/TVariant.h"

namespace UE::Online
{
	/** Value of an attribute that is stored by an online service. */
	class FSchemaVariant
	{
	public:
		FSchemaVariant() = default;
		FSchemaVariant(FString value) : Value(TInPlaceType<FString>(), MoveTemp(value)) {}
		FSchemaVariant(const TCHAR* value) : FSchemaVariant(FString(value)) {}
		FSchemaVariant(int64 value) : Value(TInPlaceType<int64>(), value) {}
		FSchemaVariant(bool value) : Value(TInPlaceType<bool>(), value) {}

		/** Getters for the value. A getter for another type returns an empty string, 0 or false. */
		FString GetString() const { return GetOr<FString>(); }
		int64 GetInt64() const { return GetOr<int64>(); }
		bool GetBoolean() const { return GetOr<bool>(); }
		template <typename T>
		bool IsType() const
		{
			return Value.IsType<T>();
		}
		bool operator==(const FSchemaVariant& other) const
		{
			return Value.GetIndex() == other.Value.GetIndex() && GetString() == other.GetString() &&
				   GetInt64() == other.GetInt64() && GetBoolean() == other.GetBoolean();
		}

	private:
		template <typename T>
		T GetOr() const
		{
			const T* const value = Value.TryGet<T>();
			return value ? *value : T();
		}

		TVariant<FString, int64, bool> Value;
	};
}
