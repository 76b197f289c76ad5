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

/** Speaks. Its engine outlives the app's window, since whoever cooks a cancelled batch has to hear it in the next one too. */
class ShopVoiceModule : Module() {
  private var engine: CompletableFuture<TextToSpeech>? = null

  /** Each is answered when its words are out; what was hushed gets no answer. */
  private val unsaid = ConcurrentHashMap<String, Promise>()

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

  /** Asked for its engine, one that could not start would throw, and close the app with it. */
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

  /** One that could not start is tried anew with the next words. */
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

  /** The engine reads a language without its country, so the voice has to name the country. */
  private fun findVoice(engine: TextToSpeech, language: String): Voice? {
    val voices = engine.voices.orEmpty().filter {
      it.locale.toLanguageTag().startsWith("$language-IN") &&
        !it.features.orEmpty().contains(TextToSpeech.Engine.KEY_FEATURE_NOT_INSTALLED)
    }
    // Others speak over the network.
    return voices.find { !it.isNetworkConnectionRequired } ?: voices.firstOrNull()
  }

  private fun speak(engine: TextToSpeech, text: String, promise: Promise) {
    val id = UUID.randomUUID().toString()
    unsaid[id] = promise
    if (engine.speak(text, TextToSpeech.QUEUE_ADD, null, id) == TextToSpeech.SUCCESS) return
    unsaid.remove(id)
    // The system has ended it: the next words get another one.
    this.engine = null
    engine.shutdown()
    promise.reject(CodedException("The speech engine does not speak."))
  }

  private val listener = object : UtteranceProgressListener() {
    override fun onStart(id: String) = Unit

    override fun onDone(id: String) {
      unsaid.remove(id)?.resolve()
    }

    override fun onStop(id: String, interrupted: Boolean) {
      unsaid.remove(id)
    }

    @Deprecated("Android asks for it")
    override fun onError(id: String) {
      unsaid.remove(id)?.reject(CodedException("The words could not be spoken."))
    }
  }
}
