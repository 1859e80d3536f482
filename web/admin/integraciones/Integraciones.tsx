/*
 * Reads the company's accounts with outside services and draws a card for each known provider,
 * under the heading of its group. The rows are kept in the query cache as a map by provider, from
 * which each card takes its own. A card that saved something puts the answered row into that map
 * through onFila; one whose change failed, or that tested its account, asks for a new reading
 * through onDuda. A second reading brings what the platform itself offers, which the cards can do
 * without.
 */
import { useQueryClient } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { CodigosCocina } from '@/admin/integraciones/CodigosCocina.tsx'
import type { InformacionPlataforma, Integracion } from '@/admin/integraciones/Integracion.ts'
import { LlaveApi } from '@/admin/integraciones/LlaveApi.tsx'
import { llamarIntegraciones } from '@/admin/integraciones/llamarIntegraciones.ts'
import { proveedoresIntegracion } from '@/admin/integraciones/proveedoresIntegracion.ts'
import { TarjetaIntegracion } from '@/admin/integraciones/TarjetaIntegracion.tsx'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { useLectura } from '@/core/backend/useLectura.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { useTenant } from '@/core/empresa/useTenant.ts'
import { Cargando } from '@/ui/Cargando.tsx'

/**
 * Rows by provider id. A provider without a row is one the restaurant has not set up, and its card
 * gets undefined.
 */
type Filas = ReadonlyMap<string, Integracion>

/**
 * A Set keeps the order of first appearance, so the groups stand as the provider list has them:
 * providers of groups A, B, A give A, B.
 */
const GRUPOS = [...new Set(proveedoresIntegracion.map(({ grupo }) => grupo))]

/** The restaurant's own accounts with outside services, and who else reaches its data. */
export function Integraciones() {
  const empresa = useTenant().company?.id ?? ''
  const cache = useQueryClient()
  const clave = ['integraciones', empresa]
  // The cache is asked at each render: with rows already there, a failed reading brings no message
  // of its own.
  const { datos, falla, cargar } = useLectura<Filas>({
    clave,
    leer: async () => {
      const { data } = await clienteBackend
        .from('company_integrations')
        .select('provider, enabled, config, secret_hint, updated_at, problema')
        .eq('company_id', empresa)
        .abortSignal(limiteDeEspera())
        .overrideTypes<Integracion[], { merge: false }>()
        .throwOnError()
      // The cards' changes copy this map before they set a row; changed in place, it would be the
      // same object and nothing would be drawn anew.
      return new Map(data.map((fila) => [fila.provider, fila]))
    },
    // Later readings follow a change that failed, whose own message says more.
    ...(!cache.getQueryData(clave) && { alFallar: 'No se pudieron leer las integraciones' }),
    activa: empresa !== '',
  })
  // Its failure is not shown and holds nothing up: the cards then leave out the addresses to
  // register.
  const { datos: informacion } = useLectura({
    clave: ['plataforma-integraciones', empresa],
    leer: () => llamarIntegraciones<InformacionPlataforma>({ action: 'info' }),
    activa: empresa !== '',
  })
  // Waits only while there is neither data nor failure. After a failure the page still appears,
  // with the notice above cards that have no rows.
  if (!datos && !falla) return <Cargando />

  return (
    <>
      <p className="text-sm text-pretty text-muted-foreground">
        Conecta tus propias cuentas. Las llaves secretas se guardan cifradas y nunca se vuelven a mostrar:
        para cambiarlas, escribe la nueva.
      </p>
      <AvisoDeLectura falla={falla} />
      {GRUPOS.map((grupo) => (
        <Grupo key={grupo} nombre={grupo}>
          <div className="grid grid-cols-[minmax(0,1fr)] divide-y rounded-xl border bg-card text-card-foreground">
            {proveedoresIntegracion
              .filter((proveedor) => proveedor.grupo === grupo)
              .map((proveedor) => (
                <TarjetaIntegracion
                  key={proveedor.id}
                  proveedor={proveedor}
                  fila={datos?.get(proveedor.id)}
                  informacion={informacion}
                  onFila={(fila) =>
                    cache.setQueryData<Filas>(clave, (filas) => new Map(filas).set(fila.provider, fila))
                  }
                  onDuda={() => void cargar()}
                />
              ))}
          </div>
        </Grupo>
      ))}
      <Grupo nombre="Cocina y API">
        <CodigosCocina />
        <LlaveApi />
      </Grupo>
    </>
  )
}

function Grupo({ nombre, children }: { readonly nombre: string; readonly children: ReactNode }) {
  return (
    <section aria-label={nombre} className="mt-2 grid gap-3">
      <h3 className="text-sm font-semibold">{nombre}</h3>
      {children}
    </section>
  )
}
