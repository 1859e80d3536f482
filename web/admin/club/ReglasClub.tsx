/*
 * Reads the club's rules for the current company and lets a manager change them in two separate
 * ways. The switch is stored at once, whereas the other rules gather in an edited copy until the
 * bar's button is pressed. Both ways end in the same save, which sends only what differs from the
 * stored rules and then puts the new state into the query cache, from where it comes back as
 * guardadas. After a failure the rules are read again.
 */
import { useQueryClient } from '@tanstack/react-query'
import { useState } from 'react'
import { EntradaRegla } from '@/admin/club/EntradaRegla.tsx'
import {
  ejemploDeReglas,
  type ReglasGuardadas,
  reglasLejanas,
  SECCIONES_CLUB,
  sonOtrasReglas,
} from '@/admin/club/ReglasGuardadas.ts'
import { useClubActivo } from '@/admin/club/useClubActivo.ts'
import { TarjetaAjustes } from '@/admin/configuracion/TarjetaAjustes.tsx'
import { cambiosDe } from '@/core/backend/filas.ts'
import { rpcSeguro } from '@/core/backend/rpcSeguro.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { useEdicion } from '@/core/colecciones/useEdicion.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { monedaEnPalabras } from '@/core/dinero/monedaEnPalabras.ts'
import { idEmpresaActual, nombreClubLealtad } from '@/core/empresa/empresaActual.ts'
import { SelectorDiasSemana } from '@/core/fechas/SelectorDiasSemana.tsx'
import { leerReglasClub } from '@/ordering/club/leerReglasClub.ts'
import { avisar } from '@/ui/avisos.tsx'
import { BarraCambiosPendientes } from '@/ui/BarraCambiosPendientes.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Interruptor } from '@/ui/Interruptor.tsx'
import { useTarea } from '@/ui/useTarea.ts'

/** What the club gives to customers. A change counts from the next purchase on. */
export function ReglasClub() {
  const empresa = idEmpresaActual()
  const cache = useQueryClient()
  // The company is part of the key, so the rules of two companies never share an entry. Reading
  // and the write after a save must use the same key, or the form would not see what was stored.
  const clave = ['reglas-club', empresa]
  const { datos: guardadas, cargar } = useLectura({
    clave,
    leer: () => leerReglasClub(empresa),
    activa: empresa !== null,
  })
  // The form mounts only with rules at hand, so its edited copy always has a stored state to start
  // from.
  if (!guardadas) return <Cargando />
  return (
    <FormularioReglas
      guardadas={guardadas}
      onGuardadas={(reglas) => cache.setQueryData(clave, reglas)}
      // Perhaps only the answer got lost, and the switch would say the opposite of what holds.
      onFallo={() => void cargar()}
    />
  )
}

interface FormularioReglasProps {
  readonly guardadas: ReglasGuardadas
  /**
   * Receives the full set of rules as saved, not just the changes, because it replaces the cached
   * entry.
   */
  readonly onGuardadas: (reglas: ReglasGuardadas) => void
  readonly onFallo: () => void
}

function FormularioReglas({ guardadas, onGuardadas, onFallo }: FormularioReglasProps) {
  const { fijarClubActivo } = useClubActivo()
  const { editado: editadas, editar, descartar } = useEdicion(guardadas)
  // Stays in the bar after the notice, until the next save begins or the edits are discarded.
  const [error, setError] = useState<string | null>(null)
  const cambiar = (cambios: Partial<ReglasGuardadas>) => editar((actuales) => ({ ...actuales, ...cambios }))
  // Worked out from the edited rules, so the example follows the typing before anything is stored.
  const ejemplo = ejemploDeReglas(editadas)

  // Shared by the switch and the button, so guardando covers both: while one save runs, the switch
  // is disabled and the bar knows of it.
  const [guardando, guardar] = useTarea(async (reglas: ReglasGuardadas, exito: string) => {
    setError(null)
    const { error: fallo } = await rpcSeguro('club_guardar_config', {
      // The rest stays as somebody else may have set it since.
      p: cambiosDe(reglas, guardadas),
    })
    // A failure leaves the edited copy alone, so nothing has to be typed again.
    if (fallo) {
      const motivo = mensajeDeError(fallo)
      setError(motivo)
      onFallo()
      return avisar.error(`No se pudo guardar: ${motivo}`)
    }
    // The cache comes first, so that the form compares with the new state; the club's on or off
    // state is passed on only after the backend has accepted it.
    onGuardadas(reglas)
    fijarClubActivo(reglas.activo)
    avisar.exito(exito)
  })

  /** What customers earn by a digit too many is theirs, however soon the rule is put right. */
  async function guardarEditadas() {
    // Lists the rules that moved suspiciously far from the stored ones, such as a base rate of 50
    // after 5. An empty list saves without a question.
    const lejos = reglasLejanas(editadas, guardadas)
    const seguro =
      lejos.length === 0 ||
      (await confirmar({
        titulo: '¿Guardar estas reglas?',
        texto: 'Revisa que no sobre ni falte una cifra: el saldo que ganen tus clientes se respeta.',
        lista: lejos,
        accion: 'Guardar las reglas',
        regreso: 'Corregir',
      }))
    // The switch's state is taken from the stored rules, so this button cannot turn the club on or
    // off.
    if (seguro) await guardar({ ...editadas, activo: guardadas.activo }, 'Reglas del Club guardadas')
  }

  // Turning on goes through at once; only turning off asks first, as it takes the balance out of
  // use for all customers.
  async function encender(activo: boolean) {
    const seguro =
      activo ||
      (await confirmar({
        titulo: `¿Apagar ${nombreClubLealtad()}?`,
        texto:
          'Nadie gana ni usa saldo y el sitio deja de mostrar el Club. El saldo que ya tienen los clientes se conserva y vuelve al encenderlo.',
        accion: 'Apagar Club',
        destructiva: true,
      }))
    // Built from the stored rules, not the edited ones: with a base rate changed from 5 to 6 but
    // not saved, only activo is sent and the 6 goes on waiting.
    if (seguro) await guardar({ ...guardadas, activo }, activo ? 'Club encendido' : 'Club apagado')
  }

  return (
    <TarjetaAjustes
      titulo="Reglas del cashback"
      descripcion={`Cashback en ${monedaEnPalabras()} para clientes registrados. Aplica a todas las sucursales; los cambios cuentan desde la siguiente compra y el saldo ya ganado se respeta.`}
      accion={
        <div className="flex items-center gap-3 text-sm font-medium">
          {guardadas.activo ? 'Encendido' : 'Apagado'}
          <Interruptor
            aria-label="Club encendido"
            valor={guardadas.activo}
            disabled={guardando}
            onCambio={(activo) => void encender(activo)}
          />
        </div>
      }
    >
      <p className="rounded-lg bg-muted px-4 py-3 text-sm text-pretty">
        {ejemplo.antes}
        <strong>{ejemplo.gana}</strong>
        {ejemplo.despues}
      </p>
      {SECCIONES_CLUB.map(({ titulo, ayuda, campos }, i) => (
        <section key={titulo} className="grid gap-3 border-t pt-5">
          <div>
            <h4 className="text-sm font-semibold">{titulo}</h4>
            <p className="text-sm text-pretty text-muted-foreground">{ayuda}</p>
          </div>
          <div className="grid grid-cols-2 items-end gap-3 @lg:grid-cols-3">
            {campos.map(({ campo, etiqueta, unidad }) => (
              <Campo key={campo} etiqueta={etiqueta}>
                <EntradaRegla
                  unidad={unidad}
                  valor={editadas[campo]}
                  onCambio={(valor) => cambiar({ [campo]: valor })}
                />
              </Campo>
            ))}
          </div>
          {i === 0 && (
            <SelectorDiasSemana
              aria-label="Días dobles"
              por="iso"
              valor={editadas.dias_dobles}
              onCambio={(dias) => cambiar({ dias_dobles: dias.toSorted((uno, otro) => uno - otro) })}
            />
          )}
        </section>
      ))}
      <BarraCambiosPendientes
        visible={sonOtrasReglas(editadas, guardadas)}
        guardando={guardando}
        error={error}
        onGuardar={() => void guardarEditadas()}
        onDescartar={() => {
          // The message belongs to the edits that failed, so it goes together with them.
          descartar()
          setError(null)
        }}
      />
    </TarjetaAjustes>
  )
}
