package kvr.wifisocket

import android.content.Context
import android.net.ConnectivityManager
import android.net.Network
import android.net.NetworkCapabilities
import expo.modules.kotlin.Promise
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.exception.toCodedException
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition
import java.io.IOException
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Socket
import java.net.SocketTimeoutException
import java.util.Timer
import kotlin.concurrent.schedule
import kotlin.concurrent.thread

/** A phone would take a whole slip into its own memory, and call it sent before the printer has any of it. */
private const val UNDER_WAY = 4096

/** A printer that has said nothing for so long has nothing more to say. */
private const val SILENCE_MS = 2000

/**
 * Reaches what stands in the shop's own network. While the Wi-Fi has no internet, Android leads everything over
 * mobile data, and from there nobody finds the receipt printer. So this one connection is bound to the Wi-Fi, and
 * nothing else of the app.
 */
class WifiSocketModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("WifiSocket")

    AsyncFunction("send") { host: String, port: Int, bytes: ByteArray, limitMs: Int, promise: Promise ->
      answer(promise) { send(host, port, bytes, limitMs) }
    }
  }

  /** On a thread that ends with its answer: a printer that is slow holds up nothing else. */
  private fun answer(promise: Promise, work: () -> Boolean) {
    thread {
      try {
        promise.resolve(work())
      } catch (error: Throwable) {
        promise.reject(error.toCodedException())
      }
    }
  }

  /** Answers false when nobody listens, and fails when the printer did not take all bytes in time. */
  private fun send(host: String, port: Int, bytes: ByteArray, limitMs: Int): Boolean {
    val wifi = findWifi()
    val socket = openSocket(wifi)
    socket.sendBufferSize = UNDER_WAY
    // Closed from outside, it lets go of whatever it still waits for.
    val end = Timer()
    end.schedule(limitMs.toLong()) { socket.close() }
    try {
      try {
        val address = wifi?.getByName(host) ?: InetAddress.getByName(host)
        socket.connect(InetSocketAddress(address, port), limitMs)
      } catch (nobody: IOException) {
        return false
      }
      if (bytes.isNotEmpty()) {
        socket.getOutputStream().write(bytes)
        socket.shutdownOutput()
        hearOut(socket)
      }
      return true
    } finally {
      end.cancel()
      socket.close()
    }
  }

  /** Closed with an answer unread, a connection is torn down, and with it what is still on its way. */
  private fun hearOut(socket: Socket) {
    socket.soTimeout = SILENCE_MS
    try {
      while (socket.getInputStream().read() >= 0) continue
    } catch (end: IOException) {
      // Most printers never answer. One that never stops has everything by the time that the connection is closed.
      if (end !is SocketTimeoutException && !socket.isClosed) throw end
    }
  }

  private fun findWifi(): Network? {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val connections = context.getSystemService(Context.CONNECTIVITY_SERVICE) as ConnectivityManager
    @Suppress("DEPRECATION") // What is to take its place tells of changes, and only later.
    return connections.allNetworks.find { network ->
      val able = connections.getNetworkCapabilities(network)
      able != null &&
        able.hasTransport(NetworkCapabilities.TRANSPORT_WIFI) &&
        !able.hasTransport(NetworkCapabilities.TRANSPORT_VPN)
    }
  }

  /** Some phones lead everything through a VPN and allow no way around it. */
  private fun openSocket(wifi: Network?): Socket {
    try {
      if (wifi != null) return wifi.socketFactory.createSocket()
    } catch (refused: IOException) {
      // The way that everything takes is the only one left.
    }
    return Socket()
  }
}
