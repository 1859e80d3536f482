/*
 * Asks for the answers that the texts are written from. They live in one object: each field hands
 * its change to poner, which updates the screen and this device's copy together. On submit, enviar
 * checks them and passes a trimmed version to onGuardar. Storing is up to the caller, and nothing
 * here removes the device's copy.
 */
import { type FormEvent, useRef, useState } from 'react'
import { GrupoOpciones } from '@/builder/controles/GrupoOpciones.tsx'
import { guardarCopia, leerCopia } from '@/builder/ia/borrador/copiaDeBorrador.ts'
import { TituloPaso } from '@/builder/ia/pasos/TituloPaso.tsx'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { Button } from '@/ui/Button.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import type { EntradasIA } from '../../../../supabase/functions/_comun/BorradorIA.ts'

interface PasoCuestionarioProps {
  readonly borradorId: string
  /**
   * Read at the first render, and just when this device remembers nothing for the draft.
   */
  readonly inicial: EntradasIA
  readonly guardando: boolean
  readonly onAtras: () => void
  readonly onGuardar: (entradas: EntradasIA) => void
}

/**
 * Value, title and sample sentence of each tone. `as const` keeps the values literal instead of
 * widening them to string.
 */
const TONOS = [
  ['calido', 'Cálido', '“Te esperamos con la mesa puesta.”'],
  ['elegante', 'Elegante', '“Una experiencia para disfrutar sin prisa.”'],
  ['divertido', 'Divertido', '“¿Hambre? Llegaste al lugar correcto.”'],
  ['directo', 'Directo', '“Pide en línea y pasa por tu orden.”'],
] as const
const OPCIONES_DOMICILIO = [
  ['si', 'Sí'],
  ['no', 'No, solo en el lugar o para llevar'],
  ['pronto', 'Próximamente'],
] as const
/**
 * The chosen look hangs on `data-state=checked`, so the element that gets these classes must carry
 * that attribute.
 */
const TARJETA =
  'rounded-xl border px-3 py-2.5 hover:bg-accent data-[state=checked]:border-foreground data-[state=checked]:inset-ring data-[state=checked]:inset-ring-foreground'

/**
 * Serves the field's maxLength and the check in enviar. The second is needed because noValidate
 * turns off the browser's own check, and a remembered or stored answer may be longer.
 */
const LARGO_DE_ESPECIAL = 600

/** The second step: what no photo tells. This device remembers the answers until they are stored. */
export function PasoCuestionario({
  borradorId,
  inicial,
  guardando,
  onAtras,
  onGuardar,
}: PasoCuestionarioProps) {
  // The device's copy wins over `inicial` as a whole; the two are not merged, since the copy has
  // every answer as of the last change. The function runs once, so another `inicial` or
  // `borradorId` later on changes nothing unless the step is mounted anew.
  const [entradas, setEntradas] = useState(
    () => (leerCopia(borradorId, 'respuestas') as EntradasIA | null) ?? inicial,
  )
  // Keeps the error away until the first attempt to go on. It stays true from then on, so the
  // message comes and goes with what is typed.
  const [intentado, setIntentado] = useState(false)
  const campoCocina = useRef<HTMLInputElement>(null)
  const { cocina, especial, publico, tono, domicilio } = entradas
  const falta = intentado && !cocina?.trim()

  // Builds on the answers of the current render, so changes that belong together must go in one
  // call: a second call before the next render would undo the first. The copy gets the text
  // untrimmed, just as it was typed.
  function poner(cambio: EntradasIA): void {
    const nuevas = { ...entradas, ...cambio }
    setEntradas(nuevas)
    guardarCopia(borradorId, 'respuestas', nuevas)
  }

  function enviar(evento: FormEvent): void {
    // Without this the browser would send the form itself and load the page again.
    evento.preventDefault()
    setIntentado(true)
    // Spaces alone count as no answer. The focus goes to the field, so that the owner lands where
    // something is missing.
    if (!cocina?.trim()) {
      campoCocina.current?.focus()
      return
    }
    // Counts before trimming: exactly 600 characters pass, while 598 letters with three spaces
    // after them make 601 and stop here.
    if ((especial ?? '').length > LARGO_DE_ESPECIAL) {
      document.getElementById('sia-especial')?.focus()
      return
    }
    // An optional answer that was never given stays out of the object, because spreading `false`
    // adds no key. One that was typed and cleared is passed on as an empty text.
    onGuardar({
      ...entradas,
      cocina: cocina.trim(),
      ...(especial !== undefined && { especial: especial.trim() }),
      ...(publico !== undefined && { publico: publico.trim() }),
    })
  }

  // With noValidate, `required` does not hold back the submit event, so enviar runs and the form's
  // own message appears instead of the browser's.
  return (
    <form noValidate onSubmit={enviar} className="grid gap-6">
      <TituloPaso titulo="Cuéntanos de tu restaurante">
        Cinco preguntas rápidas. Con esto la IA escribe con tu voz y no inventa lo que no eres.
      </TituloPaso>
      <Campo
        id="sia-cocina"
        etiqueta={
          <>
            ¿Qué tipo de cocina tienes? <span className="text-destructive">*</span>
          </>
        }
        error={falta ? 'Escribe el tipo de cocina.' : undefined}
      >
        <Entrada
          ref={campoCocina}
          required
          maxLength={120}
          placeholder="Ej. Tacos al pastor y antojitos, sushi, cafetería de especialidad"
          value={cocina ?? ''}
          onChange={({ target }) => poner({ cocina: target.value })}
        />
      </Campo>
      <Campo
        id="sia-especial"
        etiqueta="¿Qué te hace especial?"
        ayuda="Solo lo que sea cierto: la IA no inventa premios, años ni cifras."
      >
        <AreaLarga
          rows={3}
          maxLength={LARGO_DE_ESPECIAL}
          placeholder="Ej. Hacemos las tortillas a mano, la receta del mole es de la abuela, abrimos desde temprano…"
          value={especial ?? ''}
          onChange={({ target }) => poner({ especial: target.value })}
        />
      </Campo>
      <fieldset className="min-w-0">
        <legend className="mb-1.5 text-sm font-medium">¿Cómo quieres sonar?</legend>
        <GrupoOpciones
          etiqueta="¿Cómo quieres sonar?"
          valor={tono}
          onCambio={(elegido) => poner({ tono: elegido })}
          opciones={TONOS.map(([valor, titulo, ejemplo]) => ({
            valor,
            contenido: (
              <>
                <span className="block font-medium">{titulo}</span>
                <span className="block text-muted-foreground">{ejemplo}</span>
              </>
            ),
          }))}
          className="grid gap-2 sm:grid-cols-2"
          claseOpcion={TARJETA}
        />
      </fieldset>
      <Campo id="sia-publico" etiqueta="¿Quién te visita más?">
        <Entrada
          maxLength={160}
          placeholder="Ej. Familias los fines de semana, oficinistas a mediodía"
          value={publico ?? ''}
          onChange={({ target }) => poner({ publico: target.value })}
        />
      </Campo>
      <fieldset className="min-w-0">
        <legend className="mb-1.5 text-sm font-medium">¿Haces entregas a domicilio?</legend>
        <GrupoOpciones
          etiqueta="¿Haces entregas a domicilio?"
          valor={domicilio}
          onCambio={(elegido) => poner({ domicilio: elegido })}
          opciones={OPCIONES_DOMICILIO.map(([valor, contenido]) => ({ valor, contenido }))}
          className="grid gap-2 sm:grid-cols-3"
          claseOpcion={TARJETA}
        />
      </fieldset>
      <div className="flex justify-between gap-3">
        <Button size="lg" variant="outline" onClick={onAtras}>
          Atrás
        </Button>
        <Button type="submit" size="lg" ocupado={guardando}>
          Continuar
        </Button>
      </div>
    </form>
  )
}
