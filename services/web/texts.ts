import type { Language } from '@halcyr/shared/languages';

export const TEXTS = {
  en: {
    signInTitle: 'Sign in to Halcyr',
    signInLead: 'Halcyr opens by itself as soon as you have chosen.',
    signUpTitle: 'Create your account',
    signUpLead: 'You get an organization of your own, with a sample database that you can ask at once.',
    firstName: 'First name',
    lastName: 'Last name',
    email: 'Email',
    create: 'Create account',
    newHere: 'New here?',
    toSignUp: 'Create an account',
    known: 'Already have an account?',
    toSignIn: 'Sign in',
    local: 'This page runs on your own computer. Nothing you enter leaves it.',
    returnTitle: (name: string) => `Welcome, ${name}`,
    returnLead: 'You are signed in. Halcyr takes over from here.',
    open: 'Open Halcyr',
    nothing: 'Nothing opened?',
    steps: [
      'See whether your browser asks for permission to open Halcyr, and allow it.',
      'Check that Halcyr is running, then choose “Open Halcyr” once more.',
      'Or start it with this link; the window that is already open signs in:'
    ],
    copy: 'Copy',
    copied: 'Copied',
    close: 'You can close this page once Halcyr shows your name.',
    pages: {
      home: [
        'You belong to no organization yet',
        'Ask an administrator to invite you, or sign in as someone else.'
      ],
      organization: ['Organization', 'Members and invitations are managed on this page.'],
      newOrganization: ['New organization', 'Organizations are created on this page.'],
      billing: ['Billing', 'Plans, invoices and usage are shown on this page.'],
      keys: ['Model keys', 'The keys that your organization has with model providers are kept on this page.']
    },
    standIn: 'The local web site only signs people in, so there is nothing to change here.'
  },
  ar: {
    signInTitle: 'تسجيل الدخول إلى Halcyr',
    signInLead: 'يفتح Halcyr تلقائيًا فور اختيارك.',
    signUpTitle: 'أنشئ حسابك',
    signUpLead: 'تحصل على مؤسسة خاصة بك، فيها قاعدة بيانات تجريبية يمكنك سؤالها فورًا.',
    firstName: 'الاسم الأول',
    lastName: 'اسم العائلة',
    email: 'البريد الإلكتروني',
    create: 'إنشاء الحساب',
    newHere: 'جديد هنا؟',
    toSignUp: 'أنشئ حسابًا',
    known: 'لديك حساب بالفعل؟',
    toSignIn: 'سجّل الدخول',
    local: 'تعمل هذه الصفحة على جهازك، ولا يغادره أي شيء تدخله.',
    returnTitle: (name: string) => `مرحبًا ${name}`,
    returnLead: 'تم تسجيل دخولك، ويتابع Halcyr من هنا.',
    open: 'افتح Halcyr',
    nothing: 'لم يُفتح شيء؟',
    steps: [
      'تحقّق مما إذا كان المتصفح يطلب الإذن بفتح Halcyr واسمح له.',
      'تأكّد من أن Halcyr يعمل، ثم اختر «افتح Halcyr» مرة أخرى.',
      'أو شغّله بهذا الرابط، فتسجّل النافذة المفتوحة دخولك:'
    ],
    copy: 'نسخ',
    copied: 'تم النسخ',
    close: 'يمكنك إغلاق هذه الصفحة عندما يعرض Halcyr اسمك.',
    pages: {
      home: ['لا تنتمي إلى أي مؤسسة بعد', 'اطلب من أحد المسؤولين دعوتك، أو سجّل الدخول بحساب آخر.'],
      organization: ['المؤسسة', 'تُدار العضويات والدعوات في هذه الصفحة.'],
      newOrganization: ['مؤسسة جديدة', 'تُنشأ المؤسسات في هذه الصفحة.'],
      billing: ['الفوترة', 'تُعرض الخطط والفواتير والاستخدام في هذه الصفحة.'],
      keys: ['مفاتيح النماذج', 'تُحفظ مفاتيح مؤسستك لدى مزوّدي النماذج في هذه الصفحة.']
    },
    standIn: 'الموقع المحلي يسجّل الدخول فقط، فلا شيء يمكن تغييره هنا.'
  }
} satisfies Record<Language, object>;
