/*
 * Edits the list of questions and the switch for the automatic ones, both inside the shared copy
 * of the texts. Each action builds a new array from the one on screen and puts it in place of
 * `faq` through `cambiar`; nothing is stored until the form is saved. Entries are known by their
 * place in the list alone, so moving, editing and removing all work with that index.
 */
import { ArrowDown, ArrowUp, Plus, Trash2 } from 'lucide-react'
import { intercambiar } from '@/builder/textos/edicionTextos.ts'
import type { EdicionTextos } from '@/builder/textos/useTextosSitio.ts'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'

/**
 * Only the button to add depends on it: at 40 entries it goes away. A stored list that is longer
 * is still shown whole and can be edited.
 */
const MAXIMO = 40

/** The restaurant's own questions and answers, and whether the automatic ones follow them. */
export function ListaPreguntas({ edicion: { textos, cambiar } }: { readonly edicion: EdicionTextos }) {
  // Without stored questions the list is empty, and `faq` stays absent until the first change.
  const preguntas = textos.faq ?? []
  // Only `faq` is replaced; the other parts come from the copy as it is when the change is
  // applied. Taking away the last question leaves `[]`, not an absent `faq`.
  const poner = (faq: typeof preguntas) => cambiar((actual) => ({ ...actual, faq }))
  // Merges the change into the entry, so `{ q: 'x' }` keeps the answer already there. `with`
  // copies the array and throws for a place outside it; the places used here come from `map` over
  // the same list.
  const editar = (lugar: number, cambio: (typeof preguntas)[number]) =>
    poner(preguntas.with(lugar, { ...preguntas[lugar], ...cambio }))
  // `intercambiar` swaps an entry with the one after it. Moving place 2 up therefore passes 1, and
  // moving it down passes 2; the disabled buttons at both ends keep out the places that have no
  // neighbour. The switch compares with `false`, so an absent `faq_auto` counts as on.
  return (
    <>
      <div className="flex items-center justify-between gap-4">
        <div className="min-w-0">
          <p className="text-sm font-medium">Agregar las preguntas automáticas</p>
          <p className="text-sm text-pretty text-muted-foreground">
            Domicilio, ubicación y horario, armadas con los datos de las sucursales.
          </p>
        </div>
        <Interruptor
          aria-label="Preguntas automáticas"
          valor={textos.faq_auto !== false}
          onCambio={(faq_auto) => cambiar((actual) => ({ ...actual, faq_auto }))}
        />
      </div>
      {preguntas.length > 0 && (
        <ul className="grid gap-4">
          {preguntas.map(({ q = '', a = '' }, lugar) => (
            <li
              // biome-ignore lint/suspicious/noArrayIndexKey: questions have no id, and their place is what is edited.
              key={lugar}
              className="grid gap-2 rounded-lg border p-3"
            >
              <div className="flex flex-wrap justify-end gap-1">
                <Entrada
                  aria-label="Pregunta"
                  placeholder="Pregunta"
                  maxLength={200}
                  value={q}
                  onChange={({ target }) => editar(lugar, { q: target.value })}
                  className="flex-1 @max-md:basis-full"
                />
                <BotonIcono
                  icono={ArrowUp}
                  etiqueta="Subir"
                  disabled={lugar === 0}
                  onClick={() => poner(intercambiar(preguntas, lugar - 1))}
                />
                <BotonIcono
                  icono={ArrowDown}
                  etiqueta="Bajar"
                  disabled={lugar === preguntas.length - 1}
                  onClick={() => poner(intercambiar(preguntas, lugar))}
                />
                <BotonIcono
                  icono={Trash2}
                  etiqueta="Quitar"
                  onClick={() => poner(preguntas.toSpliced(lugar, 1))}
                />
              </div>
              <AreaLarga
                aria-label="Respuesta"
                placeholder="Respuesta"
                rows={2}
                maxLength={2000}
                value={a}
                onChange={({ target }) => editar(lugar, { a: target.value })}
                className="min-h-0"
              />
            </li>
          ))}
        </ul>
      )}
      {preguntas.length < MAXIMO && (
        <Button
          variant="outline"
          className="justify-self-start"
          onClick={() => poner([...preguntas, { q: '', a: '' }])}
        >
          <Plus aria-hidden />
          Agregar pregunta
        </Button>
      )}
    </>
  )
}
