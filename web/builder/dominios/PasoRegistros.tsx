/*
 * Draws step 2: the record that points the domain here and, while ownership is unproven, the TXT
 * record as well. estadoDominio reads the domain and says what is still missing; from that come
 * the title, the rows of the table, the help and the lines that report progress. A finished step
 * shrinks to one sentence, and any other state shows the full instructions.
 */
import { ExternalLink } from 'lucide-react'
import { AvisoDns } from '@/builder/dominios/AvisoDns.tsx'
import { AyudaRegistroTxt } from '@/builder/dominios/AyudaRegistroTxt.tsx'
import type { DominioSitio } from '@/builder/dominios/DominioSitio.ts'
import { type EstadoPaso, estadoDominio } from '@/builder/dominios/estadoDominio.ts'
import { LineaRevision } from '@/builder/dominios/LineaRevision.tsx'
import { PasoDominio } from '@/builder/dominios/PasoDominio.tsx'
import { TablaRegistrosDns } from '@/builder/dominios/TablaRegistrosDns.tsx'
import { Button } from '@/ui/Button.tsx'

interface PasoRegistrosProps {
  readonly dominio: DominioSitio
  readonly estado: EstadoPaso
}

/** The records that lead a domain here and prove whose it is. */
export function PasoRegistros({ dominio, estado }: PasoRegistrosProps) {
  const { dns, guia, propiedad } = dominio
  const { dnsBien, esSuyo, faltaTxt } = estadoDominio(dominio)
  const proveedor = guia?.proveedor
  // The guide may come without a provider; then the title uses this general name and the
  // provider's steps and panel button are left out.
  const donde = proveedor?.nombre ?? 'tu proveedor de dominio'
  // This one value switches the whole step between one record and two. It stays undefined when the
  // proof is missing but no record came with the domain, so the title, table and help never speak
  // of a row that is not there.
  const txt = faltaTxt ? propiedad?.registro : undefined
  // The TXT line appears when there is a TXT record or ownership is still unproven. A domain
  // already proven that carries no such record shows only the line for its first record. The table
  // always starts with the record from `dns`, so the TXT is the "segunda fila" that the text
  // mentions.
  return (
    <PasoDominio
      numero={2}
      titulo={txt ? `Crea los registros en ${donde}` : `Crea el registro en ${donde}`}
      estado={estado}
    >
      {estado === 'listo' ? (
        <p className="break-words text-muted-foreground">
          El registro {dns.nombre} → {dns.destino} está bien y comprobamos que el dominio es tuyo.
        </p>
      ) : (
        <>
          {proveedor && (
            <>
              <ol className="list-decimal space-y-1 pl-5">
                {proveedor.pasos.map((paso) => (
                  <li key={paso}>{paso}</li>
                ))}
              </ol>
              {txt && (
                <p>
                  Después agrega un registro nuevo de tipo TXT con el nombre y el valor de la segunda fila, y
                  guarda.
                </p>
              )}
            </>
          )}
          <TablaRegistrosDns
            registros={[{ tipo: dns.tipo, nombre: dns.nombre, valor: dns.destino }, ...(txt ? [txt] : [])]}
          />
          {txt && <AyudaRegistroTxt registro={txt} />}
          <ul className="grid gap-1.5">
            <LineaRevision ok={dnsBien}>
              {dnsBien
                ? `El registro ${dns.tipo} «${dns.nombre}» está bien`
                : `Esperando el registro ${dns.tipo} «${dns.nombre}»`}
            </LineaRevision>
            {(propiedad?.registro || !esSuyo) && (
              <LineaRevision ok={esSuyo}>
                {esSuyo
                  ? 'Registro TXT encontrado: el dominio es tuyo'
                  : 'Esperando el registro TXT (puede tardar unos minutos en verse)'}
              </LineaRevision>
            )}
          </ul>
          {proveedor?.panel && (
            <Button asChild variant="outline" className="justify-self-start max-sm:justify-self-stretch">
              <a href={proveedor.panel} target="_blank" rel="noreferrer">
                <ExternalLink aria-hidden />
                Abrir el DNS en {proveedor.nombre}
              </a>
            </Button>
          )}
          <AvisoDns mensaje={guia?.dns.mensaje} />
        </>
      )}
    </PasoDominio>
  )
}
