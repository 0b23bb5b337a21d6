import { defineComponent, onScopeDispose } from 'vue'
import { useRouter } from 'vue-router'
import { chatBridge } from './chatBridge'
import { getPlatformLayers } from './getLayers'
import { runLayers } from './runLayers'

/**
 * Runs the administrators' layers for some platforms, such as "startup", in the background. Renders
 * nothing. Stops the scripts when unmounted, since they act with the signed-in user's rights.
 */
export const LayerRunner = defineComponent(
  ({ layerPlatforms }: { layerPlatforms: readonly string[] }) => {
    const router = useRouter()
    const end = new AbortController()
    onScopeDispose(() => end.abort())

    async function run() {
      const layers = await getPlatformLayers(layerPlatforms)
      const chatFor = (onLaunch: () => void) => chatBridge(router, onLaunch)
      await runLayers(layers, { chatFor, signal: end.signal })
    }
    run().catch(console.error)
    return () => null
  },
  { props: ['layerPlatforms'] },
)
