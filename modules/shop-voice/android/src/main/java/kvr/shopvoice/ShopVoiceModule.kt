package kvr.shopvoice

import android.speech.tts.TextToSpeech
import android.speech.tts.UtteranceProgressListener
import android.speech.tts.Voice
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.CodedException
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.exception.toCodedException
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.util.Locale
import java.util.UUID
import java.util.concurrent.CompletableFuture
import java.util.concurrent.ConcurrentHashMap

/**
 * Speaks texts. The engine keeps running when Android creates a new window for the app, so that an alarm about a
 * cancelled batch is not cut off.
 */
class ShopVoiceModule : Module() {
  private var engine: CompletableFuture<TextToSpeech>? = null

  /**
   * Promises of the texts that are not finished yet, by their ids. They resolve when the text has been spoken,
   * and never after `hush`.
   */
  private val unfinished = ConcurrentHashMap<String, Promise>()

  override fun definition() = ModuleDefinition {
    Name("ShopVoice")

    AsyncFunction("start") { promise: Promise ->
      withEngine(promise) { promise.resolve() }
    }

    AsyncFunction("say") { text: String, language: String, pitch: Float, rate: Float, inIndianVoice: Boolean, promise: Promise ->
      withEngine(promise) { engine ->
        engine.setPitch(pitch)
        engine.setSpeechRate(rate)
        if (engine.setLanguage(Locale.forLanguageTag(language)) < TextToSpeech.LANG_AVAILABLE) {
          engine.setLanguage(Locale.getDefault())
        }
        if (inIndianVoice) findVoice(engine, language)?.let { engine.setVoice(it) }
        speak(engine, text, promise)
      }
    }

    AsyncFunction("hush") {
      running()?.stop()
      Unit
    }

    OnDestroy {
      running()?.shutdown()
    }
  }

  /** The engine, if it has started. After a failed start, `getNow` would throw and crash the app. */
  private fun running(): TextToSpeech? = engine?.takeUnless { it.isCompletedExceptionally }?.getNow(null)

  private fun withEngine(promise: Promise, work: (TextToSpeech) -> Unit) {
    start().whenComplete { ready, error ->
      if (ready != null) {
        work(ready)
      } else {
        promise.reject(error.toCodedException())
      }
    }
  }

  /**
   * Starts the engine, unless it is starting or running already. After a failed start the next text tries again.
   */
  @Synchronized
  private fun start(): CompletableFuture<TextToSpeech> {
    engine?.let { if (!it.isCompletedExceptionally) return it }
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val status = CompletableFuture<Int>()
    val made = TextToSpeech(context) { status.complete(it) }
    val ready = status.thenApply {
      if (it != TextToSpeech.SUCCESS) throw CodedException("The phone has no speech engine that starts.")
      made.setOnUtteranceProgressListener(listener)
      made
    }
    engine = ready
    return ready
  }

  /** Finds an Indian voice. The language comes without a country, so only the voice decides about the accent. */
  private fun findVoice(engine: TextToSpeech, language: String): Voice? {
    val voices = engine.voices.orEmpty().filter {
      it.locale.toLanguageTag().startsWith("$language-IN") &&
        !it.features.orEmpty().contains(TextToSpeech.Engine.KEY_FEATURE_NOT_INSTALLED)
    }
    // Other voices need the internet.
    return voices.find { !it.isNetworkConnectionRequired } ?: voices.firstOrNull()
  }

  private fun speak(engine: TextToSpeech, text: String, promise: Promise) {
    val id = UUID.randomUUID().toString()
    unfinished[id] = promise
    if (engine.speak(text, TextToSpeech.QUEUE_ADD, null, id) == TextToSpeech.SUCCESS) return
    unfinished.remove(id)
    // The system has closed the engine. The next text starts a new one.
    this.engine = null
    engine.shutdown()
    promise.reject(CodedException("The speech engine does not speak."))
  }

  private val listener = object : UtteranceProgressListener() {
    override fun onStart(id: String) = Unit

    override fun onDone(id: String) {
      unfinished.remove(id)?.resolve()
    }

    override fun onStop(id: String, interrupted: Boolean) {
      unfinished.remove(id)
    }

    @Deprecated("Android asks for it")
    override fun onError(id: String) {
      unfinished.remove(id)?.reject(CodedException("The words could not be spoken."))
    }
  }
}
