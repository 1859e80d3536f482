/*
 * Edits the short list of values kept in the `about` part. Each change makes a new array and
 * writes it whole as the field `values` through `edicion.ponerCampo`, beside the other fields of
 * that part. Rows are told apart by their place only.
 */
import { Plus, Trash2 } from 'lucide-react'
import type { EdicionTextos } from '@/builder/textos/useTextosSitio.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'

/**
 * The button to add disappears at this length. The legend below says the same number in words of
 * its own, so both have to change together.
 */
const MAXIMO = 8

/** What sets the restaurant apart, each in a few words. */
export function ListaValores({ edicion }: { readonly edicion: EdicionTextos }) {
  const valores = edicion.textos.about?.values ?? []
  // An empty array is truthy, so `ponerCampo` does not treat it as an emptied text: removing the
  // last value leaves `values: []` in the part.
  const poner = (nuevos: typeof valores) => edicion.ponerCampo('about', 'values', nuevos)
  // Changes one half of a value and keeps the other: `{ title: 'x' }` leaves `text` as it was.
  const cambiar = (lugar: number, cambio: (typeof valores)[number]) =>
    poner(valores.with(lugar, { ...valores[lugar], ...cambio }))
  return (
    <fieldset className="grid min-w-0 gap-3">
      <legend className="mb-1.5 text-sm font-medium">
        Lo que nos caracteriza (hasta 8; vacío = 4 genéricos)
      </legend>
      {valores.map(({ title = '', text = '' }, lugar) => (
        <div
          // biome-ignore lint/suspicious/noArrayIndexKey: values have no id, and their place is what is edited.
          key={lugar}
          className="grid grid-cols-[minmax(0,1fr)_auto] gap-2 @xl:grid-cols-[14rem_minmax(0,1fr)_auto]"
        >
          <Entrada
            aria-label="Valor"
            placeholder="Título"
            maxLength={60}
            value={title}
            onChange={({ target }) => cambiar(lugar, { title: target.value })}
          />
          <Entrada
            aria-label="Descripción del valor"
            placeholder="Descripción"
            maxLength={240}
            value={text}
            onChange={({ target }) => cambiar(lugar, { text: target.value })}
            className="@max-xl:order-last @max-xl:col-span-2"
          />
          <BotonIcono icono={Trash2} etiqueta="Quitar" onClick={() => poner(valores.toSpliced(lugar, 1))} />
        </div>
      ))}
      {valores.length < MAXIMO && (
        <Button
          variant="outline"
          className="justify-self-start"
          onClick={() => poner([...valores, { title: '', text: '' }])}
        >
          <Plus aria-hidden />
          Agregar
        </Button>
      )}
    </fieldset>
  )
}
