import { ArrowLeft, ArrowRight, LoaderCircle } from 'lucide-react'
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { AvisoDePersonal, EstadoDeApertura, ProblemaDePrecio } from '@/ordering/checkout/AvisosDelPedido.tsx'
import { BloqueDeTotales } from '@/ordering/checkout/BloqueDeTotales.tsx'
import { BotonConfirmar } from '@/ordering/checkout/BotonConfirmar.tsx'
import { FormaDePago } from '@/ordering/checkout/FormaDePago.tsx'
import { ListaDePlatillos } from '@/ordering/checkout/ListaDePlatillos.tsx'
import { NotasParaCocina } from '@/ordering/checkout/NotasParaCocina.tsx'
import { OfertaDeRegistro } from '@/ordering/checkout/OfertaDeRegistro.tsx'
import { Tarjeta } from '@/ordering/checkout/PaginaDePedido.tsx'
import type { PasosDelPedido } from '@/ordering/checkout/PasosDelPedido.ts'
import { ResumenDeEntrega } from '@/ordering/checkout/ResumenDeEntrega.tsx'
import { TipoDePedido } from '@/ordering/checkout/TipoDePedido.tsx'
import { TusDatos } from '@/ordering/checkout/TusDatos.tsx'
import { textoSinEntrega } from '@/ordering/checkout/textoConfirmar.ts'
import { SeccionDireccion } from '@/ordering/entrega/SeccionDireccion.tsx'
import { SeccionSucursal } from '@/ordering/entrega/SeccionSucursal.tsx'
import { BotonDePedido } from '@/site/pedidos/BotonDePedido.tsx'
import { useCerrarConAtras } from '@/ui/useCerrarConAtras.ts'
import { useDesdeArriba } from '@/ui/useDesdeArriba.ts'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'

const DOBLE_MS = 500
const PASOS = ['tipo', 'notas', 'pago', 'confirmar'] as const
export type PasoCheckout = (typeof PASOS)[number]

const TITULOS: Readonly<Record<PasoCheckout, string>> = {
  tipo: '¿Cómo lo quieres?',
  notas: 'Notas para la cocina',
  pago: 'Forma de pago',
  confirmar: 'Confirma tu pedido',
}

interface AsistenteDePedidoProps extends PasosDelPedido {
  readonly paso: PasoCheckout
  readonly onPaso: (paso: PasoCheckout) => void
  /** Whether the step is complete; tells what is missing. */
  readonly revisar: () => Promise<boolean>
}

/** The order one question at a time, on a phone. */
export function AsistenteDePedido({ paso, onPaso, revisar, ...pasos }: AsistenteDePedidoProps) {
  const { formulario } = pasos
  const { cobertura, entrega } = formulario
  const lugar = PASOS.indexOf(paso)
  const anterior = PASOS[lugar - 1]
  useCerrarConAtras(() => anterior && onPaso(anterior), anterior && paso)
  const siguiente = PASOS[lugar + 1]
  const sinEntrega = paso === 'tipo' ? textoSinEntrega(cobertura) : null

  const ir = useNavigate()
  /** To the page before, unless that is another site: whoever is back from the payment page finds only its end there. */
  const salir = () => (history.state?.idx > 0 ? history.back() : void ir('/menu', { replace: true }))

  // The second half of a double tap would skip a question, and after the last one order.
  const recienLlegado = useRecienLlegado(DOBLE_MS, paso)

  async function continuar(): Promise<void> {
    if (recienLlegado) return
    if (siguiente && (paso !== 'tipo' || (await revisar()))) onPaso(siguiente)
  }

  return (
    // As high as the page: a short step would stand in its middle.
    <div className="min-h-[calc(100dvh-15rem)]">
      <header className="sticky top-(--alto) z-10 border-b bg-background px-5 pt-1.5 pb-3">
        <div className="flex min-h-12 items-center gap-1">
          <button
            type="button"
            aria-label="Atrás"
            onClick={() => (anterior ? onPaso(anterior) : salir())}
            className="-ml-3 grid size-11 shrink-0 place-items-center rounded-full hover:bg-accent"
          >
            <ArrowLeft aria-hidden className="size-5" />
          </button>
          <h1 className="sitio-h grow text-xl">{TITULOS[paso]}</h1>
          <p className="shrink-0 text-sm text-balance text-muted-foreground max-[17rem]:shrink">
            {`Paso ${lugar + 1} de ${PASOS.length}`}
          </p>
        </div>
        <div aria-hidden className="mt-1.5 grid grid-cols-4 gap-1.5">
          {PASOS.map((uno, n) => (
            <span
              key={uno}
              className={`h-1 rounded-full transition-colors ${n <= lugar ? 'bg-enfasis' : 'bg-foreground/12'}`}
            />
          ))}
        </div>
      </header>
      <Paso key={paso}>
        <ContenidoDelPaso {...pasos} paso={paso} onPaso={onPaso} />
      </Paso>
      <fieldset
        aria-disabled={recienLlegado}
        className="fixed inset-x-0 bottom-0 z-20 border-t bg-background px-5 pt-3 pb-[calc(0.75rem+env(safe-area-inset-bottom))]"
      >
        {siguiente ? (
          <BotonDePedido
            data-tour="confirmar"
            disabled={entrega.ubicando || sinEntrega !== null}
            onClick={() => void continuar()}
          >
            {sinEntrega ??
              (entrega.ubicando ? (
                <LoaderCircle role="status" aria-label="Buscando tu dirección" className="animate-spin" />
              ) : (
                <>
                  <span>Continuar</span> <ArrowRight aria-hidden />
                </>
              ))}
          </BotonDePedido>
        ) : (
          <BotonConfirmar {...pasos} confirmar={() => recienLlegado || pasos.confirmar()} />
        )}
      </fieldset>
    </div>
  )
}

function Paso({ children }: { readonly children: ReactNode }) {
  useDesdeArriba()
  return (
    <div className="grid animate-[sitio-llegar_0.22s_cubic-bezier(0.22,1,0.36,1)] grid-cols-1 gap-7 px-5 py-6">
      {children}
    </div>
  )
}

interface ContenidoDelPasoProps extends PasosDelPedido {
  readonly paso: PasoCheckout
  readonly onPaso: (paso: PasoCheckout) => void
}

function ContenidoDelPaso({ paso, onPaso, formulario, registro }: ContenidoDelPasoProps) {
  const { borrador, invitado, items, pago, sucursales } = formulario
  switch (paso) {
    case 'tipo':
      return (
        <>
          <div className="grid gap-4 empty:hidden">
            <AvisoDePersonal formulario={formulario} />
            <EstadoDeApertura formulario={formulario} />
            <ProblemaDePrecio formulario={formulario} />
          </div>
          <TipoDePedido formulario={formulario} />
          {invitado && (
            <Parte titulo="Tus datos">
              <TusDatos formulario={formulario} />
            </Parte>
          )}
          {sucursales.todas.length > 1 && (
            <Parte titulo="Sucursal" guia="sucursal">
              <SeccionSucursal formulario={formulario} />
            </Parte>
          )}
          {borrador.tipo === 'delivery' && (
            <Parte titulo="Dirección de entrega" guia="direccion">
              <SeccionDireccion formulario={formulario} />
            </Parte>
          )}
        </>
      )
    case 'notas':
      return (
        <div className="grid gap-3">
          <p>¿Algo que deba saber la cocina? (opcional)</p>
          <NotasParaCocina formulario={formulario} renglones={5} />
          <p className="text-sm text-muted-foreground">Ej.: sin aguacate, salsa aparte, tocar el timbre…</p>
        </div>
      )
    case 'pago':
      return <FormaDePago formulario={formulario} />
    case 'confirmar':
      return (
        <>
          <div className="grid gap-4 empty:hidden">
            <EstadoDeApertura formulario={formulario} />
            <ProblemaDePrecio formulario={formulario} />
            <AvisoDePersonal formulario={formulario} />
          </div>
          <div className="sitio-tarjeta divide-y px-5">
            <Renglon enlace="Cambiar" que="cómo lo quieres" onPulsar={() => onPaso('tipo')}>
              <ResumenDeEntrega formulario={formulario} />
            </Renglon>
            <Renglon enlace="Cambiar" que="la forma de pago" onPulsar={() => onPaso('pago')}>
              {pago.opciones.find(({ valor }) => valor === pago.elegido)?.etiqueta}
            </Renglon>
            <Renglon enlace="Editar" que="las notas" onPulsar={() => onPaso('notas')}>
              <span className="line-clamp-2 wrap-anywhere">{borrador.notas.trim() || 'Sin notas'}</span>
            </Renglon>
          </div>
          <OfertaDeRegistro formulario={formulario} registro={registro} />
          <Tarjeta titulo="Tu pedido">
            <ListaDePlatillos lineas={items} />
            <BloqueDeTotales formulario={formulario} registro={registro} />
          </Tarjeta>
        </>
      )
  }
}

interface ParteProps {
  readonly titulo: string
  readonly guia?: string
  readonly children: ReactNode
}

function Parte({ titulo, guia, children }: ParteProps) {
  return (
    <section data-tour={guia} className="grid grid-cols-1 gap-4">
      <h2 className="sitio-h text-lg">{titulo}</h2>
      {children}
    </section>
  )
}

interface RenglonProps {
  readonly enlace: string
  /** What the link changes, for screen readers. */
  readonly que: string
  readonly onPulsar: () => void
  readonly children: ReactNode
}

function Renglon({ enlace, que, onPulsar, children }: RenglonProps) {
  return (
    <div className="flex items-start justify-between gap-4 py-4">
      <div className="min-w-0 grow">{children}</div>
      <button
        type="button"
        onClick={onPulsar}
        className="-my-2.5 min-h-11 shrink-0 text-sm font-medium underline underline-offset-4"
      >
        {enlace}
        <span className="sr-only"> {que}</span>
      </button>
    </div>
  )
}
