import { CostosDomicilio } from '@/admin/canales/CostosDomicilio.tsx'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import type { GuardadoDeAjustes } from '@/admin/configuracion/useConfiguracion.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { confirmar } from '@/ui/confirmar.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

const CANALES = [
  {
    campo: 'web_enabled',
    titulo: 'Aceptar pedidos en línea',
    ayuda: 'Apagado, el sitio muestra el menú pero no deja ordenar.',
    nombre: 'Pedidos en línea',
    alApagar:
      'dejará de recibir pedidos del sitio y del WhatsApp. Los pedidos que ya están hechos siguen su curso.',
    queda: null,
  },
  {
    campo: 'delivery_enabled',
    titulo: 'A domicilio',
    ayuda: 'Entrega dentro de la zona de reparto de la sucursal.',
    nombre: 'Domicilio',
    alApagar: 'dejará de aceptar pedidos a domicilio en el sitio.',
    queda: { campo: 'pickup_enabled', texto: ' Recoger en sucursal sigue funcionando.' },
  },
  {
    campo: 'pickup_enabled',
    titulo: 'Recoger en sucursal',
    ayuda: 'El cliente pide en línea y pasa por su pedido.',
    nombre: 'Recoger en sucursal',
    alApagar: 'dejará de aceptar pedidos para recoger en el sitio.',
    queda: { campo: 'delivery_enabled', texto: ' El domicilio sigue funcionando.' },
  },
] as const

type Canal = (typeof CANALES)[number]

interface CanalesVentaProps extends GuardadoDeAjustes {
  /** The branch is told to deliver, but nobody has said how far. */
  readonly sinZona: boolean
}

/** What customers can order from outside the house. The switches take effect at once. */
export function CanalesVenta({ sinZona, ...guardado }: CanalesVentaProps) {
  const { ajustes, guardarAjustesSucursal, guardando } = guardado
  const { currentBranch, branches } = useBranch()

  async function cambiarCanal({ campo, nombre, alApagar, queda }: Canal, encendido: boolean) {
    const seguro =
      encendido ||
      (await confirmar({
        titulo: `¿Apagar ${nombre.toLowerCase()}?`,
        texto: `${currentBranch?.name || 'La sucursal'} ${alApagar}${queda && ajustes[queda.campo] ? queda.texto : ''}`,
        accion: 'Apagar',
        destructiva: true,
      }))
    if (!seguro) return
    await guardarAjustesSucursal(
      { [campo]: encendido },
      'switch',
      `${nombre}: ${encendido ? 'encendido' : 'apagado'}`,
    )
  }

  return (
    <TarjetaAjustes
      titulo="Canales de venta"
      descripcion="Qué pueden pedir los clientes desde el sitio del restaurante y el WhatsApp. Los interruptores aplican al instante."
    >
      <ul className="divide-y">
        {CANALES.map((canal) => (
          <li key={canal.campo} className="grid gap-4 py-4 first:pt-0 last:pb-0">
            <div className="flex items-center justify-between gap-4">
              <div className="min-w-0">
                <p className="text-sm font-medium">{canal.titulo}</p>
                <p className="text-sm text-pretty text-muted-foreground">
                  {canal.campo === 'web_enabled' && branches.length > 1
                    ? 'Apagado, el sitio no recibe pedidos para esta sucursal.'
                    : canal.ayuda}
                </p>
                {canal.campo === 'delivery_enabled' && sinZona && (
                  <p className="text-sm text-pretty text-warning">
                    Falta la zona de reparto: nadie puede pedir a domicilio en línea.
                  </p>
                )}
              </div>
              <Interruptor
                aria-label={canal.nombre}
                valor={ajustes[canal.campo]}
                disabled={guardando === 'switch' || (canal.campo !== 'web_enabled' && !ajustes.web_enabled)}
                onCambio={(encendido) => void cambiarCanal(canal, encendido)}
              />
            </div>
            {canal.campo === 'delivery_enabled' && ajustes.delivery_enabled && (
              <CostosDomicilio
                {...guardado}
                seAnuncia={branches.length === 1 && ajustes.web_enabled && !sinZona}
              />
            )}
          </li>
        ))}
      </ul>
    </TarjetaAjustes>
  )
}
