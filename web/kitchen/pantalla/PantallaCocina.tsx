import { ArrowLeft, Link2Off, LoaderCircle } from 'lucide-react'
import { Link } from 'react-router'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useDatosEstacion } from '@/kitchen/comandas/useDatosEstacion.ts'
import { TecladoPin } from '@/kitchen/estacion/TecladoPin.tsx'
import { useEstacion } from '@/kitchen/estacion/useEstacion.ts'
import { EnlaceChecador } from '@/kitchen/pantalla/EncabezadoCocina.tsx'
import { EstacionAbierta } from '@/kitchen/pantalla/EstacionAbierta.tsx'
import { usePantallaEncendida } from '@/kitchen/pantalla/usePantallaEncendida.ts'
import { useSucursalCocina } from '@/kitchen/pantalla/useSucursalCocina.ts'
import { useTemaOscuro } from '@/kitchen/pantalla/useTemaOscuro.ts'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { estilosBoton } from '@/ui/estilosBoton.ts'

/** The screen on the kitchen's wall. Its PIN decides what it shows. */
export function PantallaCocina() {
  useTemaOscuro()
  usePantallaEncendida()
  const { branchId, nombre, liga } = useSucursalCocina()
  const { datos, fallo, recargarProductos } = useDatosEstacion(branchId)
  const { estacion, entrarEstacion, salirEstacion } = useEstacion(branchId, datos !== null)

  if (liga === 'terminada') {
    return (
      <main className="grid min-h-dvh place-content-center">
        <EstadoVacio
          icono={Link2Off}
          titulo="Esta liga ya no sirve"
          texto="La sucursal a la que llevaba cambió de identificador o ya no existe. El administrador copia la liga nueva en “Áreas de preparación”: ábrela en esta pantalla y guárdala como favorito."
        >
          <EnlacePanel />
        </EstadoVacio>
      </main>
    )
  }
  if (!datos) {
    return (
      <main
        role="status"
        className="grid min-h-dvh place-content-center justify-items-center gap-4 p-6 text-lg"
      >
        <LoaderCircle aria-hidden className="size-10 animate-spin text-muted-foreground" />
        {fallo || liga === 'sinRed' ? 'Sin conexión, reintentando…' : 'Cargando áreas de trabajo...'}
      </main>
    )
  }
  if (!estacion) {
    return (
      <>
        <p className="fixed top-5 left-4 max-w-[40vw] truncate font-semibold">{nombre}</p>
        <div className="fixed top-3 right-3">
          <EnlaceChecador />
          <EnlacePanel />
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
      sucursal={nombre}
      datos={datos}
      recargarProductos={recargarProductos}
      salir={salirEstacion}
    />
  )
}

/**
 * The way back to the day's figures, and to the PINs, which a new restaurant has not seen yet. The cash-register app has no
 * "back" button, so one would have to close it.
 */
function EnlacePanel() {
  const { role } = useAuth()
  if (role !== 'admin' && role !== 'co_admin') return null
  return (
    <span className="flex flex-wrap justify-end gap-2">
      <Link to="/pos/areas-admin" className={estilosBoton({ variant: 'ghost' })}>
        Ver los PIN
      </Link>
      <Link to="/pos/cocina" className={estilosBoton({ variant: 'outline' })}>
        <ArrowLeft aria-hidden />
        Volver al panel
      </Link>
    </span>
  )
}
