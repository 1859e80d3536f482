/*
 * Edits the texts that live in the revision's `contenido`: the groups of plain fields described in
 * GRUPOS, and the frequent questions, which are a list and have a component of their own. The
 * values are read from the prop, and each keystroke goes through `poner`, which wraps a change of
 * `contenido` into a change of the whole revision for `setRev`.
 */
import { Plus, Trash2 } from 'lucide-react'
import { CampoContado } from '@/builder/ia/revision/CampoContado.tsx'
import type { CambiarRevision } from '@/builder/ia/revision/EdicionIA.ts'
import { LARGOS_DE_TEXTOS } from '@/builder/ia/revision/revisarParaPublicar.ts'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import type { ContenidoIA } from '../../../../supabase/functions/_comun/BorradorIA.ts'

interface PestanaTextosProps {
  readonly contenido: ContenidoIA
  readonly setRev: CambiarRevision
}

/**
 * Limits adding, not showing: at 20 the add button disappears, while a list that is already longer
 * is still rendered whole and can be edited.
 */
const MAX_PREGUNTAS = 20

/**
 * Each entry names a part of `contenido` and the fields in it; whatever a field has besides
 * `campo` is passed on to its input. `as const` keeps the names as literal types, so that they can
 * index `contenido`. The order matters, because the groups are taken apart by position below.
 */
const GRUPOS = [
  {
    titulo: 'Página “Nosotros”',
    parte: 'about',
    campos: [
      { campo: 'title', etiqueta: 'Título', max: 80 },
      { campo: 'subtitle', etiqueta: 'Subtítulo', max: 160 },
      { campo: 'body', etiqueta: 'Texto', max: LARGOS_DE_TEXTOS.nosotros, filas: 4 },
    ],
  },
  {
    titulo: 'Encabezado (si no usas la portada nueva)',
    parte: 'hero',
    campos: [
      { campo: 'kicker', etiqueta: 'Texto pequeño', max: 60 },
      { campo: 'title', etiqueta: 'Título', max: 90 },
      { campo: 'subtitle', etiqueta: 'Subtítulo', max: 240 },
    ],
  },
  {
    titulo: 'Google y redes (SEO)',
    parte: 'seo',
    campos: [
      { campo: 'title', etiqueta: 'Título en Google', max: 60 },
      { campo: 'description', etiqueta: 'Descripción en Google', max: LARGOS_DE_TEXTOS.google, filas: 4 },
    ],
  },
] as const

/** The texts that do not belong to a section of the home page. */
export function PestanaTextos({ contenido, setRev }: PestanaTextosProps) {
  // Changes start from the content `setRev` hands in, not from the prop, so the other parts stay
  // as they are at that moment.
  const poner = (cambio: (antes: ContenidoIA) => ContenidoIA) =>
    setRev((antes) => ({ ...antes, contenido: cambio(antes.contenido) }))
  const grupos = GRUPOS.map(({ titulo, parte, campos }) => {
    // A part may be missing. It then reads as empty, and the first edit creates it, as spreading
    // `undefined` adds nothing: typing in the title of a missing 'hero' gives `{ title: … }`.
    const textos: Readonly<Record<string, unknown>> = contenido[parte] ?? {}
    return (
      <fieldset key={parte} className="grid min-w-0 gap-4">
        <legend className="mb-3 font-semibold">{titulo}</legend>
        {campos.map(({ campo, ...resto }) => {
          // Typed as unknown, so a value that is not a string is shown as an empty field instead
          // of reaching the input.
          const valor = textos[campo]
          return (
            <CampoContado
              key={campo}
              {...resto}
              valor={typeof valor === 'string' ? valor : ''}
              onCambio={(nuevo) =>
                poner((antes) => ({ ...antes, [parte]: { ...antes[parte], [campo]: nuevo } }))
              }
            />
          )
        })}
      </fieldset>
    )
  })
  // Taken by position so that the questions can stand between the second group and the third. A
  // group added to GRUPOS must also be named and placed here, or it is built without being shown.
  const [nosotros, encabezado, google] = grupos
  return (
    <div className="grid gap-8">
      {nosotros}
      {encabezado}
      <Preguntas faq={contenido.faq ?? []} onCambio={(faq) => poner((antes) => ({ ...antes, faq }))} />
      {google}
    </div>
  )
}

type Faq = NonNullable<ContenidoIA['faq']>

/**
 * Holds no state: typing, adding and removing each hand a whole new list to `onCambio`, and the
 * passed one is not mutated. A missing question or answer is shown as an empty string.
 */
function Preguntas({ faq, onCambio }: { readonly faq: Faq; readonly onCambio: (faq: Faq) => void }) {
  // `cambio` carries just the half that was edited; merging it over the entry keeps the other, so
  // `{ q }` leaves `a` alone.
  const cambiar = (lugar: number, cambio: Faq[number]) =>
    onCambio(faq.map((una, i) => (i === lugar ? { ...una, ...cambio } : una)))
  return (
    <fieldset className="grid min-w-0 gap-3">
      <legend className="mb-3 font-semibold">Preguntas frecuentes</legend>
      {faq.map(({ q = '', a = '' }, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: nothing else tells them apart while they are written
        <div key={i} className="grid gap-2 rounded-xl border p-3">
          <div className="flex gap-2">
            <Entrada
              aria-label={`Pregunta ${i + 1}`}
              maxLength={200}
              value={q}
              onChange={({ target }) => cambiar(i, { q: target.value })}
            />
            <BotonIcono
              icono={Trash2}
              etiqueta={`Quitar pregunta ${i + 1}`}
              onClick={() => onCambio(faq.toSpliced(i, 1))}
            />
          </div>
          <AreaLarga
            aria-label={`Respuesta ${i + 1}`}
            rows={2}
            maxLength={LARGOS_DE_TEXTOS.respuesta}
            className="min-h-0"
            value={a}
            onChange={({ target }) => cambiar(i, { a: target.value })}
          />
        </div>
      ))}
      {faq.length < MAX_PREGUNTAS && (
        <Button variant="outline" onClick={() => onCambio([...faq, { q: '', a: '' }])}>
          <Plus aria-hidden />
          Agregar pregunta
        </Button>
      )}
    </fieldset>
  )
}
