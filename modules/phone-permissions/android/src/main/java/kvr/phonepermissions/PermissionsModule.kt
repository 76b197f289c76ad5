package kvr.phonepermissions

import android.app.ActivityManager
import android.app.NotificationManager
import android.content.ActivityNotFoundException
import android.content.Context
import android.content.Intent
import android.net.Uri
import android.os.Build
import android.os.PowerManager
import android.provider.Settings
import expo.modules.kotlin.exception.Exceptions
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/**
 * Reports what the phone allows the app to do while it is in the background or the screen is locked, and opens
 * the settings for it.
 */
class PermissionsModule : Module() {
  private val context: Context
    get() = appContext.reactContext ?: throw Exceptions.ReactContextLost()

  override fun definition() = ModuleDefinition {
    Name("PermissionsModule")

    AsyncFunction("checkPermissions") {
      val notifications = context.getSystemService(NotificationManager::class.java)
      val activities = context.getSystemService(ActivityManager::class.java)
      val power = context.getSystemService(PowerManager::class.java)
      mapOf(
        "hasOverlay" to Settings.canDrawOverlays(context),
        "hasFullScreen" to
          (Build.VERSION.SDK_INT < Build.VERSION_CODES.UPSIDE_DOWN_CAKE || notifications.canUseFullScreenIntent()),
        "isBackgroundRestricted" to
          (Build.VERSION.SDK_INT >= Build.VERSION_CODES.P && activities.isBackgroundRestricted),
        "isBatteryIgnored" to power.isIgnoringBatteryOptimizations(context.packageName),
        "areNotificationsEnabled" to notifications.areNotificationsEnabled(),
        // Phones with little memory do not have this permission.
        "ringsWhenSilenced" to
          (activities.isLowRamDevice || notifications.isNotificationPolicyAccessGranted),
        "manufacturer" to Build.MANUFACTURER
      )
    }

    AsyncFunction("openOverlaySettings") {
      open(ofThisApp(Settings.ACTION_MANAGE_OVERLAY_PERMISSION))
    }

    AsyncFunction("openFullScreenSettings") {
      // Older versions of Android allow this together with notifications.
      if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.UPSIDE_DOWN_CAKE) {
        open(ofThisApp(Settings.ACTION_MANAGE_APP_USE_FULL_SCREEN_INTENT))
      } else {
        open(notificationSettings())
      }
    }

    AsyncFunction("openNotificationSettings") {
      open(notificationSettings())
    }

    AsyncFunction("openSilencedSettings") {
      open(Intent(Settings.ACTION_NOTIFICATION_POLICY_ACCESS_SETTINGS))
    }

    AsyncFunction("requestBatteryOptimization") {
      open(ofThisApp(Settings.ACTION_REQUEST_IGNORE_BATTERY_OPTIMIZATIONS))
    }

    AsyncFunction("openBatterySettings") {
      open(Intent(Settings.ACTION_IGNORE_BATTERY_OPTIMIZATION_SETTINGS))
    }

    AsyncFunction("openAppDetailsSettings") {
      open(ofThisApp(Settings.ACTION_APPLICATION_DETAILS_SETTINGS))
    }
  }

  private fun ofThisApp(action: String) = Intent(action, Uri.parse("package:${context.packageName}"))

  private fun notificationSettings(): Intent =
    if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.O) {
      Intent(Settings.ACTION_APP_NOTIFICATION_SETTINGS)
        .putExtra(Settings.EXTRA_APP_PACKAGE, context.packageName)
    } else {
      ofThisApp(Settings.ACTION_APPLICATION_DETAILS_SETTINGS)
    }

  /** Opens a page of the settings, or the app's own details where the manufacturer has left that page out. */
  private fun open(page: Intent) {
    try {
      context.startActivity(page.addFlags(Intent.FLAG_ACTIVITY_NEW_TASK))
    } catch (missing: ActivityNotFoundException) {
      val details = ofThisApp(Settings.ACTION_APPLICATION_DETAILS_SETTINGS)
      context.startActivity(details.addFlags(Intent.FLAG_ACTIVITY_NEW_TASK))
    }
  }
}
