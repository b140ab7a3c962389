#include "HttpTransfer.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformProcess.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreDelegates.h"

#include <thread>

#include <curl/curl.h>

DEFINE_LOG_CATEGORY_STATIC(LogHttp, Log, All);

static size_t ReceiveBytes(char* bytes, size_t, size_t count, void* received)
{
	constexpr int32 maxSize = 16 << 20;
	TArray<ANSICHAR>& all = *static_cast<TArray<ANSICHAR>*>(received);
	if (all.Num() + count > maxSize)
	{
		return 0;
	}
	all.Append(bytes, int32(count));
	return count;
}

FHttpTransfers& FHttpTransfers::Get()
{
	static FHttpTransfers transfers;
	return transfers;
}

FHttpTransfers::FHttpTransfers()
{
	curl_global_init(CURL_GLOBAL_DEFAULT);
	// Waits for the threads, because they use objects that are destroyed when the program ends.
	FCoreDelegates::OnPreExit.AddLambda(
		[this]
		{
			bIsExiting = true;
			Finish();
		});
}

void FHttpTransfers::Start(FHttpQuestion question, FOnAnswer onAnswer)
{
	++NumRunning;
	std::thread(
		[this, question = MoveTemp(question), onAnswer = MoveTemp(onAnswer)]() mutable
		{
			onAnswer(Transfer(question));
			onAnswer = nullptr;
			--NumRunning;
		})
		.detach();
}

void FHttpTransfers::Finish()
{
	while (NumRunning > 0)
	{
		FPlatformProcess::Sleep(0.001f);
	}
}

TOptional<FHttpAnswer> FHttpTransfers::Transfer(const FHttpQuestion& question)
{
	CURL* const transfer = curl_easy_init();
	curl_slist* headers = nullptr;
	for (const auto& [name, value] : question.Headers)
	{
		// libcurl needs a semicolon after the name of an empty header. With a colon, it would omit the header.
		const FString line = value.IsEmpty() ? name + TEXT(";") : name + TEXT(": ") + value;
		headers = curl_slist_append(headers, TCHAR_TO_UTF8(*line));
	}
	curl_easy_setopt(transfer, CURLOPT_URL, TCHAR_TO_UTF8(*question.URL));
	curl_easy_setopt(transfer, CURLOPT_CUSTOMREQUEST, TCHAR_TO_UTF8(*question.Verb));
	curl_easy_setopt(transfer, CURLOPT_HTTPHEADER, headers);
	const FTCHARToUTF8 content(*question.Content);
	const bool hasBody = question.Verb == TEXT("POST") || question.Verb == TEXT("PUT") || question.Verb == TEXT("PATCH");
	if (hasBody || content.Length() > 0)
	{
		curl_easy_setopt(transfer, CURLOPT_POSTFIELDSIZE, long(content.Length()));
		curl_easy_setopt(transfer, CURLOPT_POSTFIELDS, content.Get());
	}
	TArray<ANSICHAR> received;
	curl_easy_setopt(transfer, CURLOPT_WRITEFUNCTION, &ReceiveBytes);
	curl_easy_setopt(transfer, CURLOPT_WRITEDATA, &received);
	// libcurl calls this function at least once a second, and aborts the transfer if it returns 1.
	constexpr curl_xferinfo_callback shouldAbort = [](void* isExiting, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
	{ return int(*static_cast<const TAtomic<bool>*>(isExiting)); };
	curl_easy_setopt(transfer, CURLOPT_XFERINFOFUNCTION, shouldAbort);
	curl_easy_setopt(transfer, CURLOPT_XFERINFODATA, &bIsExiting);
	curl_easy_setopt(transfer, CURLOPT_NOPROGRESS, 0l);
	curl_easy_setopt(transfer, CURLOPT_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(transfer, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(transfer, CURLOPT_FOLLOWLOCATION, 1l);
	curl_easy_setopt(transfer, CURLOPT_MAXREDIRS, 5l);
	curl_easy_setopt(transfer, CURLOPT_CONNECTTIMEOUT, 10l);
	curl_easy_setopt(transfer, CURLOPT_TIMEOUT, 30l);
	curl_easy_setopt(transfer, CURLOPT_NOSIGNAL, 1l);
	// Does not wait for a name server that gives no answer.
	curl_easy_setopt(transfer, CURLOPT_QUICK_EXIT, 1l);

	TOptional<FHttpAnswer> answer;
	const CURLcode result = curl_easy_perform(transfer);
	if (result == CURLE_OK)
	{
		long code = 0;
		curl_easy_getinfo(transfer, CURLINFO_RESPONSE_CODE, &code);
		answer = FHttpAnswer{int32(code), FUTF8ToTCHAR(received.GetData(), received.Num()).Get()};
	}
	else if (result != CURLE_ABORTED_BY_CALLBACK)
	{
		UE_LOG(LogHttp, Warning, TEXT("A web request failed: %hs"), curl_easy_strerror(result));
	}
	curl_easy_cleanup(transfer);
	curl_slist_free_all(headers);
	return answer;
}
