#pragma once

#include "Online/Server/QPServerErrorResponse.h"

namespace HTTPUtilities
{
	/** @param invalidParameters   reason why a parameter is invalid, by the name of the parameter */
	VARNHOLT_API FQPServerErrorResponse CreateMissingParametersResponse(const TArray<FString>& missingParameters,
		const TMap<FString, FString>& invalidParameters, const TArray<FString>& additionalErrors);

	/** Returns false and leaves out_text unchanged if the character set is unknown. An empty charset means "iso-8859-1". */
	VARNHOLT_API bool DecodeTextPayload(const TArray<uint8>& payload, FString charset, FString& out_text);

	/** Splits a header value such as `text/plain; charset="utf-8"` into its main value and its attributes. */
	VARNHOLT_API void ParseHeaderValue(const FString& headerValue, FString& out_value, TMap<FString, FString>& out_attributes);
}
