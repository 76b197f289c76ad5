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

/**
 * Size of the send buffer. Data in it counts as sent. With the usual size a whole slip would count as sent before
 * the printer has received any of it.
 */
private const val SEND_BUFFER_BYTES = 4096

/** A printer that has been silent for this long does not answer any more. */
private const val SILENCE_MS = 2000

/**
 * Connects to devices in the shop's own network. While the Wi-Fi has no internet access, Android sends everything
 * over mobile data, from where the receipt printer cannot be reached. So this connection is bound to the Wi-Fi,
 * and no other connection of the app.
 */
class WifiSocketModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("WifiSocket")

    AsyncFunction("send") { host: String, port: Int, bytes: ByteArray, limitMs: Int, promise: Promise ->
      answer(promise) { send(host, port, bytes, limitMs) }
    }
  }

  /** Runs `work` on a thread of its own, so that a slow printer holds up nothing else. */
  private fun answer(promise: Promise, work: () -> Boolean) {
    thread {
      try {
        promise.resolve(work())
      } catch (error: Throwable) {
        promise.reject(error.toCodedException())
      }
    }
  }

  /** Returns false if the device cannot be reached, and throws if it does not accept all bytes in time. */
  private fun send(host: String, port: Int, bytes: ByteArray, limitMs: Int): Boolean {
    val wifi = findWifi()
    val socket = openSocket(wifi)
    socket.sendBufferSize = SEND_BUFFER_BYTES
    // Closing the socket ends whatever it is waiting for.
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
        readAnswer(socket)
      }
      return true
    } finally {
      end.cancel()
      socket.close()
    }
  }

  /**
   * Reads the printer's answer to its end. Closing a socket with an unread answer would reset the connection and
   * lose what the printer has not received yet.
   */
  private fun readAnswer(socket: Socket) {
    socket.soTimeout = SILENCE_MS
    try {
      while (socket.getInputStream().read() >= 0) continue
    } catch (end: IOException) {
      // Time-outs are normal, because most printers never answer. One that never stops answering is cut off by
      // the time limit, and has received everything by then.
      if (end !is SocketTimeoutException && !socket.isClosed) throw end
    }
  }

  private fun findWifi(): Network? {
    val context = appContext.reactContext ?: throw Exceptions.ReactContextLost()
    val connections = context.getSystemService(Context.CONNECTIVITY_SERVICE) as ConnectivityManager
    @Suppress("DEPRECATION") // Its successor only reports changes, and later.
    return connections.allNetworks.find { network ->
      val capabilities = connections.getNetworkCapabilities(network)
      capabilities != null &&
        capabilities.hasTransport(NetworkCapabilities.TRANSPORT_WIFI) &&
        !capabilities.hasTransport(NetworkCapabilities.TRANSPORT_VPN)
    }
  }

  /**
   * Opens a socket in the Wi-Fi, or a usual one on phones that send everything through a VPN without exception.
   */
  private fun openSocket(wifi: Network?): Socket {
    try {
      if (wifi != null) return wifi.socketFactory.createSocket()
    } catch (refused: IOException) {
      // Use the same network as everything else.
    }
    return Socket()
  }
}
