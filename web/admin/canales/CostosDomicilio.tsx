import { Link } from 'react-router'
import { textoCostoEnvio } from '@/admin/canales/textoCostoEnvio.ts'
import type { AjustesPedidos } from '@/admin/configuracion/AjustesPedidos.ts'
import type { GuardadoDeAjustes } from '@/admin/configuracion/useConfiguracion.ts'
import { cambiosDe } from '@/core/backend/filas.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { EntradaDinero } from '@/ui/EntradaDinero.tsx'
import { estilosBoton } from '@/ui/estilosBoton.ts'
import { escribirImporte, esImporte, leerImporte } from '@/ui/importe.ts'
import { unirClases } from '@/ui/unirClases.ts'

const escritos = ({ delivery_fee, envio_gratis, delivery_min_order }: AjustesPedidos) => ({
  envio: textoCostoEnvio(delivery_fee, envio_gratis),
  minimo: escribirImporte(delivery_min_order),
})

interface CostosDomicilioProps extends GuardadoDeAjustes {
  /** Whether the site speaks of this branch alone, and it delivers: then what is free here is announced. */
  readonly seAnuncia: boolean
}

/** What it costs to have an order brought, and how much has to be ordered for it. */
export function CostosDomicilio({
  ajustes,
  guardarAjustesSucursal,
  guardando,
  error,
  seAnuncia,
}: CostosDomicilioProps) {
  const { editado, guardado, editar, descartar } = useEdicion(escritos(ajustes))
  const { envio, minimo } = editado
  const delivery_fee = leerImporte(envio)
  const delivery_min_order = leerImporte(minimo)
  // A zero that somebody has typed says that it is free; an empty field says nothing yet.
  const envio_gratis = envio === guardado.envio ? ajustes.envio_gratis : delivery_fee === 0
  const cambios = cambiosDe({ delivery_fee, delivery_min_order, envio_gratis }, ajustes)

  function guardar() {
    if (delivery_fee < 0 || delivery_min_order < 0) {
      return avisar.error('Los montos no pueden ser negativos')
    }
    if ([envio, minimo].some((escrito) => escrito && !esImporte(escrito, { conSigno: true }))) {
      return avisar.error('Revisa los montos: van sin centavos')
    }
    const siEsGratis = seAnuncia ? 'Guardado: tu sitio anunciará envío gratis' : 'Guardado: envío gratis'
    void guardarAjustesSucursal(
      cambios,
      'domicilio',
      envio_gratis && delivery_fee === 0 ? siEsGratis : 'Costos de domicilio guardados',
    )
  }

  return (
    <div className="grid gap-3 rounded-lg bg-muted/60 p-4">
      <div className="grid max-w-md grid-cols-2 gap-3">
        <Campo etiqueta="Costo de envío">
          <EntradaDinero
            placeholder="Ej. 35"
            valor={envio}
            onCambio={(nuevo) => editar((actuales) => ({ ...actuales, envio: nuevo }))}
          />
        </Campo>
        <Campo etiqueta="Pedido mínimo">
          <EntradaDinero
            valor={minimo}
            onCambio={(nuevo) => editar((actuales) => ({ ...actuales, minimo: nuevo }))}
          />
        </Campo>
      </div>
      <Link
        to="/pos/sucursales"
        className={unirClases(estilosBoton({ variant: 'link' }), '-my-2 h-11 justify-self-start px-0')}
      >
        Editar zona de reparto
      </Link>
      <BarraCambiosPendientes
        visible={Object.keys(cambios).length > 0}
        guardando={guardando === 'domicilio'}
        error={error}
        onGuardar={guardar}
        onDescartar={descartar}
      />
    </div>
  )
}
