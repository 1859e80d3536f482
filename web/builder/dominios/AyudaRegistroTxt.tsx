/*
 * Explains in a short list how to fill in the TXT record, for use beside the table that shows the
 * same record.
 */
import { BotonCopiar } from '@/builder/dominios/BotonCopiar.tsx'
import type { RegistroTxt } from '@/builder/dominios/DominioSitio.ts'

/** What goes wrong with the record that proves whose a domain is. */
export function AyudaRegistroTxt({ registro }: { readonly registro: RegistroTxt }) {
  // The name is given in two forms because some providers add the domain to it by themselves and
  // others want it whole. Only the whole one has a copy button here, and it may break anywhere so
  // that a long name fits a narrow screen.
  return (
    <ul className="list-disc space-y-1 pl-5 text-sm text-muted-foreground">
      <li>
        El TXT demuestra que el dominio es tuyo: solo quien maneja su DNS puede crearlo. Sin él no activamos
        el dominio.
      </li>
      <li>
        En «Nombre / Host» escribe <code className="text-foreground">{registro.nombre}</code>. Si tu proveedor
        pide el nombre completo, usa{' '}
        <span className="inline-flex items-center gap-1 align-middle">
          <code className="break-all text-foreground">{registro.nombre_completo}</code>
          <BotonCopiar valor={registro.nombre_completo} />
        </span>
      </li>
      <li>
        En «Valor» pega el texto tal cual, sin comillas ni espacios. No compartas este código: es solo de tu
        cuenta.
      </li>
      <li>No borres el TXT después: así tu dominio sigue comprobado.</li>
    </ul>
  )
}
