// Nothing of the sign-up is drawn beforehand: on a slow line its code must not wait until that of the frame has run.
import '@/platform/signup/Registro.tsx'

export { montarSitioTavrix } from '@/platform/montarSitioTavrix.tsx'
