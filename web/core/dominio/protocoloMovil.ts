/** Scheme under which the phone app serves its pages; they have no web address of their own. */
export const PROTOCOLO_MOVIL = 'capacitor:'

/** Schemes of pages that come out of an app's own files. */
export const PROTOCOLOS_EMPAQUETADOS: readonly string[] = [PROTOCOLO_MOVIL, 'file:', 'app:']
