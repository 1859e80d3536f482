import { enlaceSeguro } from '@/core/enlaces/enlaceSeguro.ts'
import { REDES_SOCIALES, type RedSocial } from '@/core/enlaces/redesSociales.ts'

type VeredictoRedSocial = { ok: true; valor: string | null } | { ok: false; valor: null; error: string }

/** Checks a profile field of a form. The field is optional: left empty it is valid and holds no link. */
export function validarRedSocial(red: RedSocial, valor: string | null | undefined): VeredictoRedSocial {
  const texto = (valor ?? '').trim()
  if (!texto) return { ok: true, valor: null }
  const enlace = enlaceSeguro(texto, { red })
  if (enlace) return { ok: true, valor: enlace }

  const { nombre, dominios } = REDES_SOCIALES[red]
  return {
    ok: false,
    valor: null,
    error: `${nombre}: escribe tu usuario (por ejemplo @turestaurante) o una dirección https://${dominios[0]}/… (solo se aceptan enlaces de ${dominios.join(' o ')})`,
  }
}
