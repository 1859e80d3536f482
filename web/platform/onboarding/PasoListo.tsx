/*
 * Closes the wizard with a summary and a choice of where to go next. The main button, the
 * suggestion cards and "Ir al panel" all end in onTerminar, differing only in the destination they
 * pass. The link to the online store is the exception: it opens another tab and leaves the wizard
 * as it is. While terminando is set, the ways out are busy or disabled, but the store link stays
 * usable.
 */
import { Award, Check, ExternalLink, Printer, Sparkles } from 'lucide-react'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { Button } from '@/ui/Button.tsx'

interface PasoListoProps {
  /** May be empty: the restaurant then has no store to try. */
  readonly slug: string
  /**
   * Shared by all the buttons that end the wizard, so that a second destination is not chosen
   * while the first is under way.
   */
  readonly terminando: boolean
  /**
   * Without a destination it stands for the panel. That button calls it through an arrow function,
   * as otherwise the click event would arrive as destino.
   */
  readonly onTerminar: (destino?: string) => void
}

/**
 * Cards shown under "También puedes". The title is also the React key, so two cards must not share
 * one; destino goes to onTerminar unchanged.
 */
const TAMBIEN = [
  {
    icono: Sparkles,
    titulo: 'Armar mi sitio con IA',
    ayuda:
      'Sube tu logo, unas fotos y tu menú: te propone estilo, textos y platillos. Tú revisas antes de publicar.',
    destino: '/pos/sitio-web?tab=ia',
  },
  {
    icono: Printer,
    titulo: 'Configurar impresora',
    ayuda:
      'La impresora de tickets se elige en Caja, al cobrar. Instala la app Tavrix Caja en esa computadora (imprime directo, sin programas extra).',
    destino: '/pos/caja',
  },
  {
    icono: Award,
    titulo: 'Premiar a tus clientes',
    ayuda: 'El programa de lealtad empieza apagado: tú decides cuánto regresa de cada compra y lo enciendes.',
    destino: '/pos/configuracion?tab=club',
  },
] as const

/** The last step leads to where the restaurant begins to sell. */
export function PasoListo({ slug, terminando, onTerminar }: PasoListoProps) {
  // An empty slug stays an empty string here, which drops both the link and the address below it.
  // Otherwise the link uses the full address, while the text under it leaves out the leading
  // scheme to be easier to read.
  const tienda = slug && urlRestaurante(slug)
  return (
    <div className="grid gap-8">
      <div className="grid justify-items-center gap-3 text-center">
        <span className="grid size-16 place-items-center rounded-full bg-success/15 text-success">
          <Check className="size-8" strokeWidth={2.5} aria-hidden />
        </span>
        <h2 className="font-display text-2xl font-semibold">¡Todo listo!</h2>
        <p className="max-w-md text-pretty text-muted-foreground">
          Haz una prueba completa: abre la caja, cobra un pedido y pide algo desde tu tienda en línea. Todo lo
          puedes cambiar después en Configuración, Sucursales, Menú y Colaboradores.
        </p>
      </div>
      <div className="mx-auto grid w-full max-w-md gap-3">
        <Button size="lg" ocupado={terminando} onClick={() => onTerminar('/pos/caja')}>
          Abrir caja y hacer mi primer pedido
        </Button>
        {tienda && (
          <>
            <Button asChild size="lg" variant="outline">
              <a href={tienda} target="_blank" rel="noreferrer">
                Probar mi tienda en línea
                <span className="sr-only"> (se abre en otra pestaña)</span>
                <ExternalLink aria-hidden />
              </a>
            </Button>
            <p className="text-center text-sm break-all text-muted-foreground">
              {tienda.replace(/^https?:\/\//, '')}
            </p>
          </>
        )}
      </div>
      <div className="grid gap-3">
        <h3 className="text-sm font-medium">También puedes:</h3>
        <div className="grid gap-3 sm:grid-cols-2">
          {TAMBIEN.map(({ icono: Icono, titulo, ayuda, destino }) => (
            <button
              key={titulo}
              type="button"
              disabled={terminando}
              onClick={() => onTerminar(destino)}
              className="flex items-start gap-3 rounded-xl border bg-card p-4 text-left hover:bg-accent disabled:opacity-50"
            >
              <Icono className="mt-0.5 size-5 shrink-0 text-enfasis" aria-hidden />
              <span className="grid gap-1">
                <span className="font-medium">{titulo}</span>
                <span className="text-sm text-pretty text-muted-foreground">{ayuda}</span>
              </span>
            </button>
          ))}
        </div>
      </div>
      <Button
        variant="ghost"
        className="justify-self-center"
        disabled={terminando}
        onClick={() => onTerminar()}
      >
        Ir al panel
      </Button>
    </div>
  )
}
