import { LoaderCircle } from 'lucide-react'
import { useDatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { TecladoPin } from '@/kitchen/estacion/TecladoPin.tsx'
import { useEstacion } from '@/kitchen/estacion/useEstacion.ts'
import { EnlaceChecador } from '@/kitchen/pantalla/EncabezadoCocina.tsx'
import { EstacionAbierta } from '@/kitchen/pantalla/EstacionAbierta.tsx'
import { usePantallaEncendida } from '@/kitchen/pantalla/usePantallaEncendida.ts'
import { useSucursalCocina } from '@/kitchen/pantalla/useSucursalCocina.ts'
import { useTemaOscuro } from '@/kitchen/pantalla/useTemaOscuro.ts'

/** The screen on the kitchen's wall. Its PIN decides what it shows. */
export function PantallaCocina() {
  useTemaOscuro()
  usePantallaEncendida()
  const branchId = useSucursalCocina()
  const { datos, fallo, recargarProductos } = useDatosEstacion(branchId)
  const { estacion, entrarEstacion, salirEstacion } = useEstacion(branchId, datos !== null)

  if (!datos) {
    return (
      <main
        role="status"
        className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-lg"
      >
        <LoaderCircle aria-hidden className="size-10 animate-spin text-muted-foreground" />
        {fallo ? 'Sin conexión, reintentando…' : 'Cargando áreas de trabajo...'}
      </main>
    )
  }
  if (!estacion) {
    return (
      <>
        <div className="fixed top-3 right-3">
          <EnlaceChecador />
        </div>
        <TecladoPin
          titulo="Ingresa tu PIN de área"
          subtitulo="PIN de cocina, área o expedidor"
          validar={entrarEstacion}
        />
      </>
    )
  }
  return (
    <EstacionAbierta
      key={datos.branchId}
      estacion={estacion}
      datos={datos}
      recargarProductos={recargarProductos}
      salir={salirEstacion}
    />
  )
}
