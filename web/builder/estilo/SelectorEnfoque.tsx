/*
 * Lets a person choose the focus point of a picture, by touching it or with two sliders. Both ways
 * write `foco_x` and `foco_y`, percentages from the left and top edges, and the marker and sliders
 * are drawn from those same values.
 */
import { Deslizador } from '@/builder/controles/Deslizador.tsx'
import type { PonerEstilo } from '@/builder/estilo/PonerEstilo.ts'
import type { EstiloSeccion } from '@/site/documento/DocumentoSitio.ts'

interface SelectorEnfoqueProps {
  readonly url: string
  readonly e: EstiloSeccion
  readonly set: PonerEstilo
}

/** The point of a picture that stays in sight however it is cropped. */
export function SelectorEnfoque({ url, e, set }: SelectorEnfoqueProps) {
  // Without a stored point the marker stands in the middle across and slightly above the middle
  // down. These defaults are shown, not written.
  const { foco_x = 50, foco_y = 45 } = e
  return (
    <fieldset className="grid min-w-0 gap-2">
      <legend className="mb-1.5 text-sm font-medium">Punto de enfoque</legend>
      <p className="text-sm text-pretty text-muted-foreground">
        Toca la parte que siempre debe verse (en celular el fondo se recorta).
      </p>
      <button
        type="button"
        aria-label="Elegir punto de enfoque"
        onClick={({ clientX, clientY, currentTarget, detail }) => {
          // The keyboard presses without pointing anywhere; it has the sliders.
          if (detail === 0) return
          // Measured at the moment of the click, since `clientX` and `clientY` count from the
          // window's edge and the panel may have scrolled.
          const caja = currentTarget.getBoundingClientRect()
          // In a box 320 wide whose left edge is at 20, a click at 100 gives 80 / 320, so 25. The
          // limits hold a click on the very edge within 0 to 100, the range of the sliders.
          const parte = (distancia: number, total: number) =>
            Math.min(100, Math.max(0, Math.round((distancia / total) * 100)))
          // Both halves go in one change. The sliders use the same label, so a touch and the fine
          // adjustment after it can be taken back together.
          set(
            {
              foco_x: parte(clientX - caja.left, caja.width),
              foco_y: parte(clientY - caja.top, caja.height),
            },
            'foco',
          )
        }}
        className="relative aspect-[16/10] cursor-crosshair overflow-hidden rounded-xl border"
      >
        <img src={url} alt="" draggable={false} className="size-full object-cover" />
        <span
          className="pointer-events-none absolute size-7 -translate-1/2 rounded-full border-3 border-white bg-black/25 shadow-[0_0_0_1px_#000]"
          style={{ left: `${foco_x}%`, top: `${foco_y}%` }}
        />
      </button>
      <Deslizador
        etiqueta="Horizontal"
        valor={foco_x}
        maximo={100}
        onCambio={(valor) => set({ foco_x: valor }, 'foco')}
      />
      <Deslizador
        etiqueta="Vertical"
        valor={foco_y}
        maximo={100}
        onCambio={(valor) => set({ foco_y: valor }, 'foco')}
      />
    </fieldset>
  )
}
