/*
 * Collects the people of the team, adds them, and then lets the person go on. The list lives in a
 * draft that is stored without passwords, and useAgregarPersonas writes the outcome of each try
 * into it through setLista. One button has two meanings: it submits the form while somebody is
 * ready to be added, and continues once somebody was added and nobody else is ready. Both ways
 * first ask faltaEnEquipo, which stops them at a half-filled row. Skipping is offered only until
 * the first person has been added.
 */
import { Plus } from 'lucide-react'
import { type SubmitEvent, useState } from 'react'
import { urlRestaurante } from '@/core/dominio/urlRestaurante.ts'
import { BotonesPaso } from '@/platform/onboarding/BotonesPaso.tsx'
import type { EstadoOnboarding } from '@/platform/onboarding/EstadoOnboarding.ts'
import { CompartirAcceso } from '@/platform/onboarding/equipo/CompartirAcceso.tsx'
import { FilaInvitacion } from '@/platform/onboarding/equipo/FilaInvitacion.tsx'
import {
  estaIncompleta,
  estaLista,
  faltaEnEquipo,
  invitacionesSinContrasena,
  nuevaInvitacion,
  restaurarInvitaciones,
} from '@/platform/onboarding/equipo/Invitacion.ts'
import { useAgregarPersonas } from '@/platform/onboarding/equipo/useAgregarPersonas.ts'
import type { PantallaDePaso } from '@/platform/onboarding/PantallaDePaso.ts'
import { useBorradorPaso } from '@/platform/onboarding/useBorradorPaso.ts'
import { Button } from '@/ui/Button.tsx'
import { ConjuntoCampos } from '@/ui/ConjuntoCampos.tsx'
import { useRecienLlegado } from '@/ui/useRecienLlegado.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface PasoEquipoProps extends PantallaDePaso {
  readonly estado: EstadoOnboarding
}

/**
 * How long after its change of meaning the button ignores a tap.
 */
const DOBLE_TOQUE_MS = 1_000

/** The first people of a new restaurant, each with the access to hand over. */
export function PasoEquipo({ estado: { nombre, slug }, onListo, onSaltar }: PasoEquipoProps) {
  const {
    valor: lista,
    setValor: setLista,
    limpiar,
  } = useBorradorPaso('equipo', () => [nuevaInvitacion()], {
    guardar: invitacionesSinContrasena,
    restaurar: restaurarInvitaciones,
  })
  const { agregando, agregar } = useAgregarPersonas(setLista)
  // Holds back the complaints until the first press, so that a row is not marked while it is still
  // being filled in.
  const [intentado, setIntentado] = useState(false)
  // False at first, so opening the step or restoring a draft does not move the focus; asking for
  // another person turns it on.
  const [pedidas, setPedidas] = useState(false)
  // Without a slug the access points to the site this page is on.
  const url = `${slug ? urlRestaurante(slug) : window.location.origin}/pos`

  // Includes people whose last try failed, so pressing again retries them. Blank and half-filled
  // rows are left out.
  const listas = lista.filter(estaLista)
  const hayAgregadas = lista.some(({ estado }) => estado === 'ok')
  // One added person and a blank row give "Continuar". Fill in that row and it becomes "Agregar";
  // with two such rows it reads "Agregar 2 personas".
  const continua = listas.length === 0 && hayAgregadas
  // The button has just said "Agregar". Who goes on by mistake has seen the new passwords for the last time.
  const recienCambiado = useRecienLlegado(DOBLE_TOQUE_MS, `${continua}`)
  // Worked out anew on each render, so the message goes as soon as the gap is filled.
  const falta = intentado ? faltaEnEquipo(lista) : null

  async function enviar(evento: SubmitEvent): Promise<void> {
    evento.preventDefault()
    setIntentado(true)
    // One half-filled row holds back the complete ones too. The flag is set before this, so that
    // the refusal is also shown.
    if (faltaEnEquipo(lista)) return
    await agregar(listas)
    // Starts a new round: rows begun from here on are not marked until the next press.
    setIntentado(false)
  }

  const [saliendo, continuar] = useTarea(async () => {
    // Needed here because aria-disabled alone does not stop a click.
    if (recienCambiado) return
    setIntentado(true)
    if (faltaEnEquipo(lista)) return
    // By now the list holds nobody with a name or address who is still to be added, so clearing
    // the draft loses none of them.
    limpiar()
    await onListo()
  })

  return (
    <form onSubmit={enviar} className="grid gap-5">
      <div className="grid gap-1">
        <h2 className="text-lg font-semibold">Invita a tu equipo</h2>
        <p className="text-sm text-pretty wrap-anywhere text-muted-foreground">
          Cada persona entra con su correo y contraseña en {url}. Al agregarla, copia o envía su acceso: la
          contraseña ya no se vuelve a mostrar al salir de esta pantalla.
        </p>
      </div>
      {/* Somebody who is written down while the step is recorded would go with it. */}
      <ConjuntoCampos disabled={saliendo} className="grid min-w-0 gap-5">
        <ul className="grid gap-4">
          {lista.map((persona, lugar) => (
            <FilaInvitacion
              key={persona.clave}
              numero={lugar + 1}
              persona={persona}
              falta={intentado && estaIncompleta(persona)}
              recienPedida={pedidas}
              onCambiar={(cambio) =>
                setLista((antes) =>
                  antes.map((una) => (una.clave === persona.clave ? { ...una, ...cambio } : una)),
                )
              }
              onQuitar={
                // Somebody who is being added has to stay: nobody else would know the password.
                persona.estado === 'ok' || lista.length === 1 || agregando
                  ? undefined
                  : () => setLista((antes) => antes.filter(({ clave }) => clave !== persona.clave))
              }
            >
              <CompartirAcceso persona={persona} restaurante={nombre} url={url} />
            </FilaInvitacion>
          ))}
        </ul>
        <Button
          variant="outline"
          className="justify-self-start"
          onClick={() => {
            setPedidas(true)
            // Appends to the latest list, so results of a running try that arrive meanwhile are
            // not overwritten.
            setLista((antes) => [...antes, nuevaInvitacion()])
          }}
        >
          <Plus aria-hidden />
          Otra persona
        </Button>
      </ConjuntoCampos>
      <div>
        <p role="status" className="text-sm wrap-anywhere not-empty:mb-5">
          {falta}
        </p>
        <BotonesPaso
          guardando={agregando || saliendo}
          recienCambiado={continua && recienCambiado}
          onContinuar={continua ? continuar : undefined}
          onSaltar={hayAgregadas ? undefined : onSaltar}
          etiqueta={
            continua ? 'Continuar' : listas.length > 1 ? `Agregar ${listas.length} personas` : 'Agregar'
          }
        />
      </div>
    </form>
  )
}
