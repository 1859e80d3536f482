/*
 * Draws a table's bill as a full-screen dialog for the guests to read. All amounts arrive computed
 * in the summary and are only formatted here, and the one state held is whether the logo failed to
 * load. From top to bottom come the letterhead, the dishes beside or above the totals, and the
 * invitation to leave a review. Colours hang on one variable set on the dialog, which the parts
 * inside it use.
 */
import { Star } from 'lucide-react'
import { Dialog } from 'radix-ui'
import { useState } from 'react'
import { formatearImporte } from '@/core/dinero/formatearMoneda.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { urlArchivo } from '@/core/imagenes/archivoPublico.ts'
import type { LineaCuenta, ResumenCuenta } from '@/pos/cuentaDigital/cuentaDigital.ts'
import { QrResena } from '@/pos/cuentaDigital/QrResena.tsx'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'

interface CuentaDigitalVistaProps {
  readonly abierto: boolean
  readonly onCerrar: () => void
  readonly restaurante: string
  /**
   * A stored path, which urlArchivo turns into an address; null leaves the picture out.
   */
  readonly logo: string | null
  readonly sucursal: string | null
  /**
   * Null prints a dash in place of the number.
   */
  readonly mesa: number | null
  /**
   * With null the line about who serves the table is left out.
   */
  readonly mesero: string | null
  readonly ahora: Date | number
  /**
   * Lines, totals and tips have to agree with each other already, as nothing here adds them up
   * again.
   */
  readonly cuenta: ResumenCuenta
  /**
   * Null leaves out the whole review section, as there would be nothing to put in the code.
   */
  readonly resena: string | null
  /**
   * When false, a notice warns the guests that the latest orders may be missing.
   */
  readonly enLinea: boolean
}

/** Torn off along this line, the rest would be the guests': dashes between two notches in the paper's edges. */
const TALON = `relative border-b-2 border-dashed border-(--mantel) before:absolute before:-bottom-2.5 before:-left-8.5
  before:size-5 before:rounded-full before:bg-(--mantel) after:absolute after:-right-8.5 after:-bottom-2.5 after:size-5
  after:rounded-full after:bg-(--mantel)`

/** The bill as its guests read it: light, whatever the staff's screens look like, and without a single thing to do. */
export function CuentaDigitalVista({
  abierto,
  onCerrar,
  restaurante,
  logo,
  sucursal,
  mesa,
  mesero,
  ahora,
  cuenta,
  resena,
  enLinea,
}: CuentaDigitalVistaProps) {
  return (
    <Dialog.Root open={abierto} onOpenChange={onCerrar}>
      <ContenidoModal
        onAtras={onCerrar}
        aria-describedby={undefined}
        onInteractOutside={(evento) => evento.preventDefault()}
        className={`sobre-claro fixed inset-0 z-50 overflow-y-auto bg-(--mantel) text-foreground outline-none
          [--mantel:color-mix(in_oklab,hsl(var(--primary))_11%,white)]`}
      >
        <Dialog.Title className="sr-only">Cuenta de la mesa {mesa}</Dialog.Title>
        <div className="mx-auto grid max-w-lg gap-5 px-4 pt-7 pb-10 lg:max-w-5xl landscape:max-w-5xl">
          <Membrete restaurante={restaurante} logo={logo} sucursal={sucursal} />
          <main className="@container overflow-hidden rounded-2xl bg-card p-6">
            <div className={`flex items-end justify-between gap-4 pb-5 ${TALON}`}>
              <p className="font-display text-3xl font-semibold">Mesa {mesa ?? '—'}</p>
              <p className="text-right text-sm text-muted-foreground">
                {formatearFecha(ahora, 'momento')}
                {mesero && <span className="block">Te atiende: {mesero}</span>}
              </p>
            </div>
            {!enLinea && (
              <p className="mt-4 rounded-lg bg-warning/12 px-3 py-2 text-sm text-warning">
                Sin internet: puede faltar lo último pedido.
              </p>
            )}
            <div className="grid grid-cols-1 @2xl:grid-cols-2 @2xl:gap-12">
              {cuenta.lineas.length === 0 ? (
                <p className="py-12 text-center text-muted-foreground">
                  Aún no hay nada pedido en esta mesa.
                </p>
              ) : (
                <ul className="grid content-start gap-4 py-5">
                  {cuenta.lineas.map((linea) => (
                    <Renglon key={linea.clave} linea={linea} />
                  ))}
                </ul>
              )}
              <Totales cuenta={cuenta} />
            </div>
          </main>
          {resena && <Resena url={resena} />}
          <p className="text-center font-display text-xl font-semibold">¡Gracias por tu visita!</p>
        </div>
        {/* The cross stands at the very edge, where it covers no amount that scrolls by. */}
        <BotonCerrar aria-label="Cerrar cuenta" className="fixed right-0 sm:right-2" />
      </ContenidoModal>
    </Dialog.Root>
  )
}

function Membrete({
  restaurante,
  logo,
  sucursal,
}: Pick<CuentaDigitalVistaProps, 'restaurante' | 'logo' | 'sucursal'>) {
  // Set when the picture cannot be loaded, for example without a network, so that no broken image
  // stands above the name. It stays set until the letterhead is mounted again.
  const [sinLogo, setSinLogo] = useState(false)
  // The picture has an empty alt because the name follows as text, and a screen reader would
  // otherwise say it twice.
  return (
    <header className="grid justify-items-center gap-2 text-center">
      {logo && !sinLogo && (
        <img
          src={urlArchivo(logo)}
          alt=""
          onError={() => setSinLogo(true)}
          className="h-16 max-w-56 object-contain landscape:h-13"
        />
      )}
      <div>
        <h2 className="font-display font-semibold">{restaurante}</h2>
        {sucursal && <p className="text-sm text-muted-foreground">{sucursal}</p>}
      </div>
    </header>
  )
}

/**
 * Shows one line of the bill. The price of one piece appears only when there are several: 3 at 45
 * read "3×", "45 c/u" and 135, whereas for a single piece it would repeat the total. The total is
 * taken from the line and not multiplied here.
 */
function Renglon({ linea }: { readonly linea: LineaCuenta }) {
  return (
    <li className="grid grid-cols-[2rem_1fr_auto] gap-x-1">
      <span className="text-muted-foreground tabular-nums">{linea.cantidad}×</span>
      <div>
        <p className="font-medium text-pretty">{linea.nombre}</p>
        {linea.notas && <p className="text-sm text-pretty text-muted-foreground">{linea.notas}</p>}
        {linea.cantidad > 1 && (
          <p className="text-sm text-muted-foreground tabular-nums">
            {formatearImporte(linea.precioUnitario)} c/u
          </p>
        )}
      </div>
      <span className="font-medium tabular-nums">{formatearImporte(linea.total)}</span>
    </li>
  )
}

function Totales({ cuenta }: { readonly cuenta: ResumenCuenta }) {
  // The discount comes as a positive amount and is negated for display: with a subtotal of 500 and
  // a discount of 50, the guests see 500, -50 and the total given by the summary.
  const { subtotal, descuento, motivoDescuento, total, propinas } = cuenta
  // The dashed line on top separates the totals while they stand below the dishes; side by side it
  // is dropped. Tips are left out when the total is 0 or there are no suggestions. Each suggestion
  // uses its percentage as key, so a percentage may appear only once. The row for the discount is
  // shown only above 0, with its reason after a dot if there is one.
  return (
    <div className="grid content-start gap-6 border-t-2 border-dashed border-(--mantel) pt-5 @2xl:border-t-0">
      <dl className="grid gap-2 tabular-nums">
        <div className="flex justify-between gap-4 text-muted-foreground">
          <dt>Subtotal</dt>
          <dd>{formatearImporte(subtotal)}</dd>
        </div>
        {descuento > 0 && (
          <div className="flex justify-between gap-4 text-success">
            <dt>Descuento{motivoDescuento && ` · ${motivoDescuento}`}</dt>
            <dd className="whitespace-nowrap">{formatearImporte(-descuento)}</dd>
          </div>
        )}
        <div className="flex flex-wrap items-baseline justify-between gap-x-4 font-display font-semibold">
          <dt className="text-xl">Total</dt>
          <dd className="ml-auto text-4xl">{formatearImporte(total)}</dd>
        </div>
      </dl>
      {total > 0 && propinas.length > 0 && (
        <section aria-label="Propina sugerida" className="grid gap-2 text-center">
          <h3 className="font-sans text-sm font-medium">Propina sugerida</h3>
          <ul className="flex flex-wrap gap-2">
            {propinas.map(({ porcentaje, monto }) => (
              <li
                key={porcentaje}
                className="min-w-max flex-1 rounded-xl bg-(--mantel)/60 px-2 py-3 tabular-nums"
              >
                <span className="block text-sm text-muted-foreground">{porcentaje}%</span>
                <span className="font-semibold">{formatearImporte(monto)}</span>
              </li>
            ))}
          </ul>
          <p className="text-sm text-muted-foreground">La propina es voluntaria.</p>
        </section>
      )}
      <p className="text-center font-semibold text-enfasis">Paga con tu mesero</p>
    </div>
  )
}

/**
 * Invites the guests to write a review by scanning a code with their own phone, so the staff's
 * device never leaves the bill. It needs an address, and the caller therefore renders it only when
 * there is one.
 */
function Resena({ url }: { readonly url: string }) {
  // The five stars are decoration and say nothing about a rating, so they are hidden from screen
  // readers.
  return (
    <section className="mx-auto flex w-full max-w-lg items-center gap-4 rounded-2xl bg-card py-4 pr-4 pl-6">
      <div className="grid flex-1 gap-1">
        <div aria-hidden className="mb-1 flex gap-0.5">
          {[1, 2, 3, 4, 5].map((estrella) => (
            <Star key={estrella} className="size-5 fill-amber-400 text-amber-400" />
          ))}
        </div>
        <h3 className="text-lg font-semibold">¿Te gustó?</h3>
        <p className="text-balance">Regálanos una reseña en Google</p>
        <p className="text-sm text-balance text-muted-foreground">Escanéalo con la cámara de tu celular</p>
      </div>
      <QrResena url={url} />
    </section>
  )
}
