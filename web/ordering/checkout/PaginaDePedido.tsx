/*
 * Lays out the checkout as one page: the form sections in one column, the summary and the confirm
 * button in the other. It holds no state; `formulario` and `registro` are passed down, and each
 * section reads and changes the order through them. A choice in one section therefore shows at
 * once in the others, as when choosing delivery adds the address card and the shipping row.
 * `Tarjeta` gives the sections their common frame.
 */
import { MapPin } from 'lucide-react'
import type { ReactNode } from 'react'
import { AvisoDePersonal, EstadoDeApertura, ProblemaDePrecio } from '@/ordering/checkout/AvisosDelPedido.tsx'
import { BloqueDeTotales } from '@/ordering/checkout/BloqueDeTotales.tsx'
import { BotonConfirmar } from '@/ordering/checkout/BotonConfirmar.tsx'
import { FormaDePago } from '@/ordering/checkout/FormaDePago.tsx'
import { ListaDePlatillos } from '@/ordering/checkout/ListaDePlatillos.tsx'
import { NotasParaCocina } from '@/ordering/checkout/NotasParaCocina.tsx'
import { OfertaDeRegistro } from '@/ordering/checkout/OfertaDeRegistro.tsx'
import type { PasosDelPedido } from '@/ordering/checkout/PasosDelPedido.ts'
import { ResumenDeEntrega } from '@/ordering/checkout/ResumenDeEntrega.tsx'
import { TipoDePedido } from '@/ordering/checkout/TipoDePedido.tsx'
import { TusDatos } from '@/ordering/checkout/TusDatos.tsx'
import { SeccionDireccion } from '@/ordering/entrega/SeccionDireccion.tsx'
import { SeccionSucursal } from '@/ordering/entrega/SeccionSucursal.tsx'
import { Contenedor } from '@/site/secciones/piezas/Contenedor.tsx'

/** The whole order on one page, where there is room for it. */
export function PaginaDePedido(pasos: PasosDelPedido) {
  // `pasos` is kept whole as well, because `BotonConfirmar` takes the full bundle, including
  // `ocupado` and `confirmar`.
  const { formulario, registro } = pasos
  // These decide which cards exist: contact data only for an `invitado`, the branch only when
  // there is more than one to choose from, the address only for delivery.
  const { borrador, invitado, items, sucursales } = formulario
  // On large screens the second column sticks 1.5rem below `--alto`. Its height is limited to the
  // viewport minus `--alto` and 4.5rem, which leaves 3rem free underneath. Inside it the summary
  // row may shrink and scroll while the button's row keeps its own height, so a long cart cannot
  // push the button out of view.
  return (
    <Contenedor className="grid max-w-3xl items-start gap-5 py-12 lg:max-w-6xl lg:grid-cols-[minmax(0,1fr)_24rem] lg:gap-x-8">
      <div className="grid gap-5">
        <h1 className="sitio-h sitio-h-seccion mb-2">Finalizar pedido</h1>
        <AvisoDePersonal formulario={formulario} />
        <EstadoDeApertura formulario={formulario} />
        <ProblemaDePrecio formulario={formulario} />
        {invitado && (
          <Tarjeta titulo="Tus datos">
            <TusDatos formulario={formulario} />
          </Tarjeta>
        )}
        {sucursales.todas.length > 1 && (
          <Tarjeta titulo="Sucursal" guia="sucursal">
            <SeccionSucursal formulario={formulario} />
          </Tarjeta>
        )}
        <Tarjeta titulo="¿Cómo lo quieres?">
          <TipoDePedido formulario={formulario} />
        </Tarjeta>
        {borrador.tipo === 'delivery' && (
          <Tarjeta
            titulo={
              <>
                <MapPin aria-hidden className="size-5" /> Dirección de entrega
              </>
            }
            guia="direccion"
          >
            <SeccionDireccion formulario={formulario} />
          </Tarjeta>
        )}
        <Tarjeta titulo="Forma de pago">
          <FormaDePago formulario={formulario} />
        </Tarjeta>
        <Tarjeta titulo="Notas (opcional)">
          <NotasParaCocina formulario={formulario} renglones={2} />
        </Tarjeta>
        <OfertaDeRegistro formulario={formulario} registro={registro} />
      </div>
      {/* Beside the form what it comes to stays in sight, and so does the button. */}
      <div className="grid gap-5 lg:sticky lg:top-[calc(var(--alto)+1.5rem)] lg:max-h-[calc(100dvh-var(--alto)-4.5rem)] lg:grid-rows-[minmax(0,1fr)_auto]">
        <div className="lg:overflow-y-auto">
          <Tarjeta titulo="Resumen">
            <ResumenDeEntrega formulario={formulario} />
            <div className="border-t pt-4">
              <ListaDePlatillos lineas={items} />
            </div>
            <BloqueDeTotales formulario={formulario} registro={registro} />
          </Tarjeta>
        </div>
        <BotonConfirmar {...pasos} />
      </div>
    </Contenedor>
  )
}

interface TarjetaProps {
  /**
   * A node rather than a string, since the address card puts an icon beside its text.
   */
  readonly titulo: ReactNode
  /** By this name the guided tour finds it. */
  readonly guia?: string
  readonly children: ReactNode
}

/**
 * Without `guia` the value is undefined and React leaves the `data-tour` attribute out. The single
 * explicit grid column may shrink below its content's width, which keeps long content from
 * widening the card.
 */
export function Tarjeta({ titulo, guia, children }: TarjetaProps) {
  return (
    <section data-tour={guia} className="sitio-tarjeta grid grid-cols-1 gap-4 p-5 sm:p-6">
      <h2 className="sitio-h flex items-center gap-2 text-xl">{titulo}</h2>
      {children}
    </section>
  )
}
