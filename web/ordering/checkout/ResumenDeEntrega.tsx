/*
 * Sums up delivery or pickup: the place, its address and the estimated time. The draft's type
 * selects the wording and the icon, the quote supplies the minutes, and `horaEn` turns them into a
 * clock time.
 */
import { Bike, Store } from 'lucide-react'
import { ahoraServidor } from '@/core/conexion/horaServidor.ts'
import { localeEmpresa, zonaHorariaEmpresa } from '@/core/empresa/empresaActual.ts'
import { formatoDeFecha } from '@/core/fechas/formatoDeFecha.ts'
import type { FormularioCheckout } from '@/ordering/checkout/useFormularioCheckout.ts'
import { direccionPublicaSucursal } from '@/ordering/entrega/opcionesSucursal.ts'

/** Where the food and the customer meet, and when. */
export function ResumenDeEntrega({ formulario }: { readonly formulario: FormularioCheckout }) {
  const { borrador, cotizacion, entrega, sucursales } = formulario
  // May be missing; the name then falls back to 'sucursal' and the time zone to the company's.
  const { elegida } = sucursales
  const aDomicilio = borrador.tipo === 'delivery'
  const Icono = aDomicilio ? Bike : Store
  // When this is missing or 0, the whole time line is left out.
  const minutos = cotizacion?.tiempo_min
  return (
    <div className="flex min-w-0 gap-3">
      <Icono aria-hidden className="mt-0.5 size-5 shrink-0" />
      <div className="grid min-w-0 gap-0.5 text-sm">
        <p className="text-base font-semibold">
          {aDomicilio ? 'A domicilio' : `Recoger en ${elegida?.name ?? 'sucursal'}`}
        </p>
        <p className="text-pretty wrap-anywhere text-muted-foreground">
          {aDomicilio ? entrega.texto || 'Sin dirección' : direccionPublicaSucursal(elegida)}
        </p>
        {minutos ? (
          <p>
            {aDomicilio ? 'Llega' : 'Listo para recoger'} aprox. a las{' '}
            <strong>{horaEn(minutos, elegida?.timezone || zonaHorariaEmpresa())}</strong> (unos {minutos} min
            si pides ahora)
          </p>
        ) : null}
      </div>
    </div>
  )
}

/**
 * Works in the branch's time zone, not the device's, so a customer elsewhere reads the hour that
 * applies at the branch.
 */
function horaEn(minutos: number, timeZone: string): string {
  const opciones = { timeZone, hour: 'numeric', minute: '2-digit', hour12: true } as const
  // Counts from the server's clock in milliseconds, so a wrong device clock does not shift the
  // result: at 18:10 with 35 minutes, 2,100,000 ms are added and it shows 6:45 in the evening.
  return formatoDeFecha(localeEmpresa(), opciones).format(ahoraServidor() + minutos * 60_000)
}
