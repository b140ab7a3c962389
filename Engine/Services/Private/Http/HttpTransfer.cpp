#include "HttpTransfer.h"

#include "Containers/StringConv.h"
#include "HAL/PlatformProcess.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreDelegates.h"
#include "Misc/ScopeLock.h"

#include <curl/curl.h>

DEFINE_LOG_CATEGORY_STATIC(LogHttp, Log, All);

static constexpr int32 MaxAnswerSize = 16 << 20;

struct FHttpTransfers::FTransfer
{
	FTransfer(FHttpQuestion question, FOnAnswer onAnswer) : Question(MoveTemp(question)), OnAnswer(MoveTemp(onAnswer)) {}
	~FTransfer()
	{
		curl_easy_cleanup(Handle);
		curl_slist_free_all(Headers);
	}

	/** Sets all options of the transfer. Returns its libcurl handle, or null if there is not enough memory. */
	CURL* SetUp();
	static size_t Receive(char* bytes, size_t, size_t count, void* transfer);

	const FHttpQuestion Question;
	const FOnAnswer OnAnswer;
	CURL* Handle = nullptr;
	curl_slist* Headers = nullptr;
	TArray<ANSICHAR> Received;
};

CURL* FHttpTransfers::FTransfer::SetUp()
{
	Handle = curl_easy_init();
	if (!Handle)
	{
		return nullptr;
	}
	for (const auto& [name, value] : Question.Headers)
	{
		// libcurl needs a semicolon after the name of an empty header. With a colon, it would omit the header.
		const FString line = value.IsEmpty() ? name + TEXT(";") : name + TEXT(": ") + value;
		Headers = curl_slist_append(Headers, TCHAR_TO_UTF8(*line));
	}
	curl_easy_setopt(Handle, CURLOPT_URL, TCHAR_TO_UTF8(*Question.URL));
	curl_easy_setopt(Handle, CURLOPT_CUSTOMREQUEST, TCHAR_TO_UTF8(*Question.Verb));
	curl_easy_setopt(Handle, CURLOPT_HTTPHEADER, Headers);
	const FTCHARToUTF8 content(*Question.Content);
	const bool hasBody = Question.Verb == TEXT("POST") || Question.Verb == TEXT("PUT") || Question.Verb == TEXT("PATCH");
	if (hasBody || content.Length() > 0)
	{
		curl_easy_setopt(Handle, CURLOPT_POSTFIELDSIZE, long(content.Length()));
		curl_easy_setopt(Handle, CURLOPT_COPYPOSTFIELDS, content.Get());
	}
	curl_easy_setopt(Handle, CURLOPT_WRITEFUNCTION, &FTransfer::Receive);
	curl_easy_setopt(Handle, CURLOPT_WRITEDATA, this);
	curl_easy_setopt(Handle, CURLOPT_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(Handle, CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
	curl_easy_setopt(Handle, CURLOPT_FOLLOWLOCATION, 1l);
	curl_easy_setopt(Handle, CURLOPT_MAXREDIRS, 5l);
	curl_easy_setopt(Handle, CURLOPT_CONNECTTIMEOUT, 10l);
	curl_easy_setopt(Handle, CURLOPT_TIMEOUT, 30l);
	curl_easy_setopt(Handle, CURLOPT_NOSIGNAL, 1l);
	return Handle;
}

size_t FHttpTransfers::FTransfer::Receive(char* bytes, size_t, size_t count, void* transfer)
{
	TArray<ANSICHAR>& received = static_cast<FTransfer*>(transfer)->Received;
	if (received.Num() + count > MaxAnswerSize)
	{
		return 0;
	}
	received.Append(bytes, int32(count));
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
	Multi = curl_multi_init();
	check(Multi);
	Thread.Reset(FRunnableThread::Create(this, TEXT("Http")));
	// Ends the thread before the program destroys the objects that receive responses.
	FCoreDelegates::OnPreExit.AddLambda([this] { Thread.Reset(); });
}

FHttpTransfers::~FHttpTransfers()
{
	Thread.Reset();
	for (const TUniquePtr<FTransfer>& transfer : UnderWay)
	{
		curl_multi_remove_handle(Multi, transfer->Handle);
	}
	UnderWay.Empty();
	curl_multi_cleanup(Multi);
}

void FHttpTransfers::Start(FHttpQuestion question, FOnAnswer onAnswer)
{
	++NumUnanswered;
	{
		const FScopeLock lock(&Section);
		New.Add(MakeUnique<FTransfer>(MoveTemp(question), MoveTemp(onAnswer)));
	}
	curl_multi_wakeup(Multi);
}

void FHttpTransfers::Finish()
{
	while (NumUnanswered > 0)
	{
		FPlatformProcess::Sleep(0.001f);
	}
}

void FHttpTransfers::Stop()
{
	bIsStopping = true;
	curl_multi_wakeup(Multi);
}

uint32 FHttpTransfers::Run()
{
	constexpr int32 longestSleep = 60000;
	while (!bIsStopping)
	{
		TakeNewOnes();
		int running = 0;
		curl_multi_perform(Multi, &running);
		int left = 0;
		while (const CURLMsg* const message = curl_multi_info_read(Multi, &left))
		{
			if (message->msg == CURLMSG_DONE)
			{
				EndTransfer(message->easy_handle, message->data.result);
			}
		}
		curl_multi_poll(Multi, nullptr, 0, longestSleep, nullptr);
	}
	return 0;
}

void FHttpTransfers::TakeNewOnes()
{
	TArray<TUniquePtr<FTransfer>> taken;
	{
		const FScopeLock lock(&Section);
		taken = Exchange(New, {});
	}
	for (TUniquePtr<FTransfer>& transfer : taken)
	{
		CURL* const handle = transfer->SetUp();
		UnderWay.Add(MoveTemp(transfer));
		if (!handle || curl_multi_add_handle(Multi, handle) != CURLM_OK)
		{
			EndTransfer(handle, CURLE_OUT_OF_MEMORY);
		}
	}
}

void FHttpTransfers::EndTransfer(void* handle, int32 result)
{
	const int32 index =
		UnderWay.IndexOfByPredicate([handle](const TUniquePtr<FTransfer>& transfer) { return transfer->Handle == handle; });
	const TUniquePtr<FTransfer> transfer = MoveTemp(UnderWay[index]);
	UnderWay.RemoveAtSwap(index);
	curl_multi_remove_handle(Multi, handle);

	TOptional<FHttpAnswer> answer;
	if (result == CURLE_OK)
	{
		long code = 0;
		curl_easy_getinfo(handle, CURLINFO_RESPONSE_CODE, &code);
		answer = FHttpAnswer{int32(code), FUTF8ToTCHAR(transfer->Received.GetData(), transfer->Received.Num()).Get()};
	}
	else
	{
		UE_LOG(LogHttp, Warning, TEXT("A web request failed: %hs"), curl_easy_strerror(CURLcode(result)));
	}
	transfer->OnAnswer(MoveTemp(answer));
	--NumUnanswered;
}
