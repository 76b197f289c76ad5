package kvr.ownswipes

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class OwnSwipesModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("OwnSwipes")
    View(OwnSwipes::class) {}
  }
}
