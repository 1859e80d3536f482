/*
 * Lists the branches and one general entry, each with a small form that sets, replaces or deletes
 * its kitchen code. One reading of the company's 'kitchen' row tells which entries have a code,
 * and every form gets its own answer from that list. A form sends its change to the backend
 * function, whose answer holds the row anew; that goes up through onFila into the cache, so the
 * chips change without a second reading. The codes themselves never come back, so a field starts
 * empty and holds only what is being typed.
 */
import { useQueryClient } from '@tanstack/react-query'
import { Trash2 } from 'lucide-react'
import { type FormEvent, useState } from 'react'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { invocarFuncion } from '@/core/backend/invocarFuncion.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** The code that opens every branch's screens, as the backend names it among the branches. */
const GENERAL = '*'

/** What the restaurant's row tells of the codes: which there are, and never the codes. */
interface FilaDeCocina {
  /**
   * Untyped JSON from the backend; codigosPuestos is the one place that knows its shape.
   */
  readonly secret_hint: unknown
}

/**
 * Gives the branch ids that have a code, with '*' among them when the general one is set. A row
 * whose hint has no codes gives an empty list.
 */
function codigosPuestos({ secret_hint }: FilaDeCocina): readonly string[] {
  return (secret_hint as { readonly codes?: { readonly keys?: readonly string[] } }).codes?.keys ?? []
}

/** Sets the codes with which a kitchen's tablet opens its branch without anybody signing in. */
export function CodigosCocina() {
  const empresa = idEmpresaActual()
  const { branches } = useBranch()
  const cache = useQueryClient()
  // The company is part of the key, so one restaurant's list is not shown for another.
  const clave = ['codigos-cocina', empresa]
  const { datos: puestos, falla } = useLectura({
    clave,
    // Has to give the same shape as onFila writes under this key: a list of ids, not the row.
    leer: async () => {
      const { data } = await clienteBackend
        .from('company_integrations')
        .select('secret_hint')
        .eq('company_id', empresa ?? '')
        .eq('provider', 'kitchen')
        .abortSignal(limiteDeEspera())
        .maybeSingle()
        .throwOnError()
      // No row means that no code was ever set, which is an answer: the chips then say so, while
      // before the reading there are none.
      return data ? codigosPuestos(data) : []
    },
    alFallar: 'No se pudieron leer las integraciones',
    activa: empresa !== null,
  })

  return (
    <TarjetaAjustes
      titulo="Pantalla de cocina"
      descripcion="Código con el que la tablet de cocina entra a cada sucursal (en /cocina). Se guarda cifrado; si lo olvidas, pon uno nuevo."
    >
      <AvisoDeLectura falla={falla} />
      <ul className="divide-y">
        {[...branches, { id: GENERAL, name: 'Código general (cualquier sucursal)' }].map(({ id, name }) => (
          <li key={id} className="py-4 first:pt-0 last:pb-0">
            <CodigoDeCocina
              sucursal={id}
              nombre={name}
              puesto={puestos?.includes(id)}
              onFila={(fila) => cache.setQueryData(clave, codigosPuestos(fila))}
            />
          </li>
        ))}
      </ul>
    </TarjetaAjustes>
  )
}

interface CodigoDeCocinaProps {
  readonly sucursal: string
  readonly nombre: string
  /** Whether there is a code; undefined until it is known. */
  readonly puesto: boolean | undefined
  /**
   * Takes the row as the backend answers it after a change, for the whole company and not just
   * this branch.
   */
  readonly onFila: (fila: FilaDeCocina) => void
}

function CodigoDeCocina({ sucursal, nombre, puesto, onFila }: CodigoDeCocinaProps) {
  const [codigo, setCodigo] = useState('')

  // Serves both ways: a string sets or replaces the code, null deletes it.
  const [guardando, guardar] = useTarea(async (code: string | null) => {
    const { datos, fallo } = await invocarFuncion<{ readonly integration: FilaDeCocina }>(
      'integrations-save',
      {
        action: 'kitchen_code',
        branch_id: sucursal,
        code,
      },
    )
    // Leaves before the field is emptied, so a refused code can be corrected instead of typed
    // again.
    if (fallo) return avisar.error(fallo.mensaje ?? 'No se pudo guardar')
    onFila(datos.integration)
    setCodigo('')
    if (code === null) return avisar.exito('Código borrado')
    // They are dark until somebody types it there.
    const salen = puesto && { descripcion: 'Escríbelo en las tablets de la cocina: ya piden el nuevo.' }
    // Here puesto still holds what was true before this save. With an earlier code the tablets
    // have to be told of the new one; without one the expression gives false or undefined, and the
    // message has no second line.
    avisar.exito('Código guardado', salen || undefined)
  })

  async function borrar() {
    const seguro = await confirmar({
      titulo: '¿Borrar código?',
      texto: 'Las tablets que entraron con él salen de la pantalla de cocina en este momento.',
      accion: 'Borrar',
      destructiva: true,
    })
    // Goes through the same task as saving, so both buttons are disabled while either is on its
    // way.
    if (seguro) await guardar(null)
  }

  function alEnviar(evento: FormEvent) {
    // Without this the browser would send the form itself and reload the page.
    evento.preventDefault()
    void guardar(codigo)
  }

  return (
    <form onSubmit={alEnviar} className="grid items-center gap-x-4 gap-y-2 @lg:grid-cols-2">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <span className="text-sm font-medium">{nombre}</span>
        {puesto !== undefined && (
          <ChipEstado tono={puesto ? 'exito' : 'neutro'}>{puesto ? 'Configurado' : 'Sin código'}</ChipEstado>
        )}
      </div>
      <div className="flex gap-2">
        <Entrada
          aria-label={`Código de cocina ${nombre}`}
          type="password"
          inputMode="numeric"
          // A browser that knows the person's password would offer it here.
          autoComplete="new-password"
          placeholder={puesto ? 'Nuevo código' : '4 a 12 dígitos'}
          value={codigo}
          onChange={({ target }) => setCodigo(target.value.trim())}
        />
        <Button type="submit" variant="outline" disabled={guardando || !codigo}>
          Guardar
        </Button>
        {puesto && (
          <BotonIcono
            type="button"
            icono={Trash2}
            etiqueta="Borrar código"
            disabled={guardando}
            onClick={() => void borrar()}
          />
        )}
      </div>
    </form>
  )
}
