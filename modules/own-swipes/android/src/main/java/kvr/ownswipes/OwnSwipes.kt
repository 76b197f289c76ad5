package kvr.ownswipes

import android.content.Context
import android.view.MotionEvent
import android.view.ViewConfiguration
import com.facebook.react.views.view.ReactViewGroup
import kotlin.math.abs

/**
 * Keeps sideways pulls for the row that stands in it. The pager around it would otherwise take them: it
 * hears of each move first, and both take a finger for a pull after the same distance.
 */
class OwnSwipes(context: Context) : ReactViewGroup(context) {
  private val slop = ViewConfiguration.get(context).scaledTouchSlop
  private var startX = 0f
  private var startY = 0f
  private var isDecided = false

  override fun dispatchTouchEvent(event: MotionEvent): Boolean {
    when (event.actionMasked) {
      MotionEvent.ACTION_DOWN -> {
        startX = event.x
        startY = event.y
        isDecided = !hasMoreThanFits()
        if (!isDecided) parent?.requestDisallowInterceptTouchEvent(true)
      }
      MotionEvent.ACTION_MOVE -> if (!isDecided) {
        val across = abs(event.x - startX)
        val along = abs(event.y - startY)
        isDecided = maxOf(across, along) > slop
        // Up and down belongs to the lists around it.
        if (isDecided && along > across) parent?.requestDisallowInterceptTouchEvent(false)
      }
    }
    return super.dispatchTouchEvent(event)
  }

  private fun hasMoreThanFits(): Boolean =
    (0 until childCount).map(::getChildAt).any { it.canScrollHorizontally(1) || it.canScrollHorizontally(-1) }
}
