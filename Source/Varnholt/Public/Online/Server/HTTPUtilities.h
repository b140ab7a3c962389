#pragma once

#include "Online/Server/QPServerErrorResponse.h"

/** For those who speak the language of the web. */
namespace HTTPUtilities
{
	/** @param invalidParameters   by name, why they are */
	VARNHOLT_API FQPServerErrorResponse CreateMissingParametersResponse(const TArray<FString>& missingParameters,
		const TMap<FString, FString>& invalidParameters, const TArray<FString>& additionalErrors);

	/** False, with the text untouched, for a character set that nobody knows. An empty name stands for "iso-8859-1". */
	VARNHOLT_API bool DecodeTextPayload(const TArray<uint8>& payload, FString charset, FString& out_text);

	/** Takes `text/plain; charset="utf-8"` apart. */
	VARNHOLT_API void ParseHeaderValue(const FString& headerValue, FString& out_value, TMap<FString, FString>& out_attributes);
}
